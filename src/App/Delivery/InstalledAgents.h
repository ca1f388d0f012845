#pragma once

#include "Agents/AgentRegistry.h"
#include "App/Notices.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"

/// An agent as the windows list it.
struct InstalledAgent {
    Q_GADGET
    Q_PROPERTY(QString id READ id)
    Q_PROPERTY(QString name READ name)
    Q_PROPERTY(QString icon MEMBER icon)
    Q_PROPERTY(bool isCustom READ isCustom)

  public:
    AgentDescriptor descriptor;
    QString icon;  ///< a name in the icon theme, or a path

    const QString& id() const { return descriptor.id; }
    const QString& name() const { return descriptor.displayName; }
    bool isCustom() const { return descriptor.isCustom; }
    bool operator==(const InstalledAgent&) const = default;
};

/// An application that the user may add to the agents.
struct AddableApplication {
    Q_GADGET
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString icon MEMBER icon)
    Q_PROPERTY(QString entryPath MEMBER entryPath)

  public:
    QString name;
    QString icon;       ///< a name in the icon theme, or a path
    QString entryPath;  ///< of its desktop entry
};

/// The AI agents on this computer, and what the user can do with them apart from deliveries. For the interface thread.
class InstalledAgents : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(QVariantList all READ all NOTIFY changed)
    /// The one that is just being opened; empty when there is none.
    Q_PROPERTY(QString openingAgentID READ openingAgentID NOTIFY openingAgentIDChanged)

  public:
    InstalledAgents(Clock& clock, Notices& notices, Settings& settings);

    /// Agents come and go while the application runs.
    Q_INVOKABLE void refresh();
    Q_INVOKABLE void openInstalledAgent(const QString& id);
    /// The applications of this computer that are no agents yet, by their names.
    Q_INVOKABLE QVariantList addableApplications() const;
    /// Adds the application that a desktop entry describes.
    Q_INVOKABLE void addCustomApplication(const QString& entryPath);
    Q_INVOKABLE void removeCustomAgent(const QString& id);

    QVariantList all() const;
    const QString& openingAgentID() const { return openingAgentID_; }

    /// An agent as it was listed last; it may be gone.
    std::optional<AgentDescriptor> find(const QString& id) const;
    std::optional<InstalledApplication> application(const AgentDescriptor& agent) const {
        return registry_.application(agent);
    }

  Q_SIGNALS:
    void changed();
    void added(const QString& name);    ///< by the user
    void removed(const QString& name);  ///< by the user
    void openingAgentIDChanged();

  private:
    Async<> open(AgentDescriptor agent);
    void setOpeningAgentID(const QString& id);

    Clock& clock_;
    Notices& notices_;
    AgentRegistry registry_;
    std::vector<InstalledAgent> agents_;
    QString openingAgentID_;
    AsyncScope work_;
};
