#pragma once

#include "UI/Companion/MotionPlayback/OrvelFrameSequence.h"

#include <QPainterPath>

/// The outline of an object that the character holds, where its picture is drawn in `rect`.
namespace ObjectOutline {

QPainterPath path(const OrvelFrameSequence::Points& points, const QRectF& rect, bool isClosed);

/// Whether a click at the point is meant for the object: a small one can be hit beside it too, so that there is always
/// enough to aim at.
bool contains(QPointF point, const OrvelFrameSequence::Points& polygon, const QRectF& rect);

/// Around the object, and never smaller than one can aim at; empty when there is no object.
QRectF frame(const OrvelFrameSequence::Points& polygon, const QRectF& rect);

}  // namespace ObjectOutline
