#pragma once

/// The look of the application: colours, type sizes and symbols (Theme, Icon) and how the Qt Quick Controls are drawn.
namespace Style {

/// Makes this the style of all controls. Called once, before the first QML is loaded.
void use();

}  // namespace Style
