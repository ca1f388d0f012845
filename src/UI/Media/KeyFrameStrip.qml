import QtQuick
import Brivanta.Style
import Brivanta.UI

/// The key-step screenshots. With the keyboard, Delete leaves one out of the next revision, or takes it back.
PictureStrip {
    id: strip

    required property TaskBundleDetailViewModel viewModel
    required property KeyFrames frames

    signal opened(string assetID)

    /// How far it is scrolled, once the removed pictures are gone
    function leftWithoutRemoved(): real {
        const width = currentItem ? currentItem.width + spacing : 0
        const passed = width ? Math.floor(contentX / width) : 0
        return contentX - width * frames.removedAmong(passed)
    }

    /// Leaves the picture where it is seen, also when others come into the list before it: the next click must not
    /// hit another one.
    function remove(card: Item) {
        const id = card.row.id
        const place = card.x - contentX
        frames.markScreenshotRemoved(id)
        const index = frames.placeOf(id)
        positionViewAtIndex(index, ListView.Beginning)
        contentX = itemAtIndex(index).x - place
    }

    model: frames
    Accessible.name: AppText.bilingual("关键步骤", "Key Steps")
    Keys.onDeletePressed: if (currentItem) currentItem.toggleRemoval()

    delegate: KeyFrameCard {
        canRemove: strip.frames.canRemoveScreenshots && !strip.viewModel.changes.obstacles.change
        onOpened: strip.opened(row.id)
        onRemoved: strip.remove(this)
        onRestored: strip.frames.restoreScreenshot(row.id)
        onFailed: {
            strip.viewModel.changes.mediaErrorMessage = AppText.bilingual("有一张关键步骤截图暂时无法预览。",
                                                                  "One key-step screenshot could not be previewed.")
        }
    }
}
