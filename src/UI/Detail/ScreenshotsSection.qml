import QtQuick
import Brivanta.UI

Item {
    required property TaskBundleDetailViewModel viewModel
}
