#include "UI/Companion/CharacterPicture.h"

#include "UI/Companion/MotionPlayback/ObjectGlow.h"
#include "UI/Companion/MotionPlayback/ObjectOutline.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"
#include "UI/Companion/MotionPlayback/PictureNode.h"
#include "UI/Companion/MotionPlayback/Silhouette.h"

#include <QQuickWindow>

CharacterPicture::CharacterPicture(QQuickItem* parent) : QQuickItem(parent), glow_(std::make_unique<ObjectGlow>(this)) {
    setFlag(ItemHasContents);
}

CharacterPicture::~CharacterPicture() = default;

void CharacterPicture::setName(const QString& name) {
    if (std::exchange(name_, name) != name) makePicture();
}

void CharacterPicture::setBlends(bool blends) {
    if (std::exchange(blends_, blends) != blends) makePicture();
}

void CharacterPicture::geometryChange(const QRectF& geometry, const QRectF& oldGeometry) {
    QQuickItem::geometryChange(geometry, oldGeometry);
    if (geometry.size() != oldGeometry.size()) makePicture();
}

void CharacterPicture::itemChange(ItemChange change, const ItemChangeData& data) {
    if (change == ItemSceneChange && data.window) makePicture();
    QQuickItem::itemChange(change, data);
}

void CharacterPicture::makePicture() {
    picture_ = {};
    objects_ = {};
    glow_->setSize(size());
    highlight({}, 0);
    if (window() && !name_.isEmpty() && !size().isEmpty()) {
        auto& store = OrvelCharacterArtworkStore::shared();
        const QImage original = store.image(name_);
        objects_ = store.geometry(name_).value_or(OrvelFrameSequence::Geometry());
        if (!original.isNull()) {
            picture_ = original
                           .scaled((size() * window()->effectiveDevicePixelRatio()).toSize(), Qt::KeepAspectRatio,
                                   Qt::SmoothTransformation)
                           .convertToFormat(QImage::Format_ARGB32_Premultiplied);
            if (!blends_) Silhouette::makeSolid(picture_);
        }
    }
    update();
    Q_EMIT pictureChanged();
}

QRegion CharacterPicture::outline() const {
    return picture_.isNull() ? QRegion() : Silhouette::outline(picture_, size().toSize());
}

QRectF CharacterPicture::notebookFrame() const { return ObjectOutline::frame(objects_.notebook, boundingRect()); }
QRectF CharacterPicture::badgeFrame() const { return ObjectOutline::frame(objects_.badge, boundingRect()); }

QString CharacterPicture::objectAt(qreal x, qreal y) const {
    if (ObjectOutline::contains({x, y}, objects_.badge, boundingRect())) return QStringLiteral("badge");
    if (ObjectOutline::contains({x, y}, objects_.notebook, boundingRect())) return QStringLiteral("notebook");
    return {};
}

void CharacterPicture::highlight(const QString& object, qreal strength) {
    QPainterPath line;
    if (!object.isEmpty()) {
        const bool isBadge = object == u"badge";
        const auto& edges = isBadge ? objects_.badgeGlow : objects_.notebookGlow;
        for (const auto& edge : edges.value_or(std::vector<OrvelFrameSequence::Points>())) {
            line.addPath(ObjectOutline::path(edge, boundingRect(), false));
        }
        if (!edges) line = ObjectOutline::path(isBadge ? objects_.badge : objects_.notebook, boundingRect(), true);
    }
    glow_->show(line, QColor::fromRgbF(0.76F, 0.81F, 0.77F, static_cast<float>(strength)));
}

QSGNode* CharacterPicture::updatePaintNode(QSGNode* old, UpdatePaintNodeData* /*data*/) {
    return PictureNode::updated(old, *this, picture_, boundingRect());
}
