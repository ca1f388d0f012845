"""Icon, recording badge, work badge and poster from finished stills.

Cards and grounds are drawn flat; figures and things are the rendered ones.
"""
import importlib

import cairo
from face import oval, rgb
from names import persona_name
from PIL import Image, ImageChops, ImageFilter
from prints import plate

ICON_SIZES = 16, 22, 24, 32, 48, 64, 128, 256, 512


class Cards:
    """What is drawn for one persona from the stills in a folder."""

    def __init__(self, who, made):
        self.who, self.made, self.look = who, made, importlib.import_module(who).LOOK

    def tint(self, key, white):
        """A colour of the persona, mixed with white."""
        return "#%02x%02x%02x" % tuple(round(255 * (c + (1 - c) * white)) for c in rgb(self.look[key]))

    def still(self, name):
        p = Image.open(self.made / f"{name}.png").convert("RGBA")
        return p.crop(p.getbbox()) if name.startswith("step") else p

    def icon(self):
        """The head looks out over the edge of a card in the colour of the notebook."""
        p = Picture(1024, 1024)
        card = p.fill(lambda c: plate(c, 512, 540, 824, 824, 190), self.tint("book", 0.35), self.look["book"], soft=16)
        p.fill(lambda c: oval(c, 512, 540, 340, 340), "#ffffff", strength=0.28)
        card.paste(255, (0, 0, 1024, 780))                  # above, hair may leave the card
        w = 1070 if self.who == "orvel" else 1010
        p.put(self.still("portrait"), 512 - w * 0.505, 835 - w * 0.72, w, inside=card)
        return p.image

    def recording(self):
        """1199 x 553: the writing figure in the left 38 %, the rest is free for text."""
        p = Picture(1199, 553)
        card = p.fill(lambda c: plate(c, 599.5, 276.5, 1199, 553, 105), "#ffffff", self.tint("knit", 0.84))
        p.fill(lambda c: oval(c, 225, 345, 215, 215), self.tint("knit", 0.5), self.tint("knit", 0.72), inside=card)
        p.put(self.still("writing"), -2, 10, 462, inside=card)
        return p.image

    def badge(self):
        """84 x 112 points: the work badge that waits at the edge of the screen."""
        p = Picture(84, 112, 8)
        card = p.fill(lambda c: plate(c, 42, 56.5, 74, 103, 11), "#ffffff", self.look["card"], soft=1.6)
        p.fill(lambda c: c.rectangle(0, 0, 84, 24), self.look["accent"], inside=card)
        p.fill(lambda c: plate(c, 42, 12.5, 17, 4.6, 2.3), self.look["foot"])
        photo = p.fill(lambda c: plate(c, 42, 57, 62, 54, 9), self.tint("knit", 0.45), self.tint("knit", 0.7))
        photo.paste(255, (0, 0, 84 * 8, 60 * 8))
        p.put(self.still("portrait"), 42 - 34.5, 25, 69, inside=photo)
        p.fill(lambda c: plate(c, 42, 91.5, 42, 4.6, 2.3), self.look["foot"])
        p.fill(lambda c: plate(c, 42, 99.5, 26, 4, 2), self.look["accent"])
        return p.image

    def poster(self):
        """1586 : 992. Orvel shows three steps without words; beside Irvessa the window writes them."""
        p = Picture(1586, 992, 1.5)
        p.fill(lambda c: c.rectangle(0, 0, 1586, 992), self.tint("knit", 0.88), self.tint("knit", 0.68))
        p.fill(lambda c: oval(c, 330, 470, 400, 400), "#ffffff", strength=0.5)
        p.fill(lambda c: oval(c, 500, 1330, 1500, 480), self.tint("knit", 0.52), self.tint("knit", 0.3))
        p.fill(lambda c: oval(c, 335, 904, 185, 17), self.look["foot"], strength=0.3)
        if self.who == "orvel":
            way = lambda *q: lambda c: (c.set_dash([0.1, 25]), c.move_to(*q[:2]), c.curve_to(*q[2:]))
            tip = lambda x, y, dx, dy: lambda c: (c.move_to(x - dx - dy, y - dy + dx), c.line_to(x, y), c.line_to(x - dx + dy, y - dy - dx))
            p.fill(way(1060, 165, 1190, 110, 1320, 120, 1335, 190), self.look["accent"], line=11)
            p.fill(tip(1336, 208, 0, 17), self.look["accent"], line=11)
            p.fill(way(1335, 610, 1335, 700, 1270, 745, 1172, 745), self.look["accent"], line=11)
            p.fill(tip(1150, 745, -17, 0), self.look["accent"], line=11)
            for n, (name, x, y) in enumerate((("stepShow", 860, 230), ("stepName", 1335, 410), ("stepPack", 950, 705))):
                p.fill(lambda c: plate(c, x, y, 350, 350, 60), "#ffffff", self.tint("knit", 0.93), soft=14)
                p.fill(lambda c: oval(c, x, y + 12, 130, 130), self.tint("knit", 0.55), self.tint("knit", 0.75))
                thing = self.still(name)
                w = min(310, 300 * thing.width / thing.height)
                p.put(thing, x - w / 2, y + 10 - w * thing.height / thing.width / 2, w, soft=8)
                for k in range(n + 1):                      # one, two, three
                    p.fill(lambda c: oval(c, x - 136 + 26 * k, y - 138, 9, 9), self.look["accent"])
        p.put(self.still("FirstMeetingPointing"), 28, 42, 600)
        return p.image

class Picture:
    """Layers put on one another. Lengths are in units, k pixels each."""

    def __init__(self, w, h, k=1.0):
        self.k, self.image = k, Image.new("RGBA", (round(w * k), round(h * k)))

    def shadow(self, mask, soft, strength):
        n = round(soft * self.k)
        dark = Image.new("RGBA", self.image.size, "#14203c")
        mask = ImageChops.offset(mask.filter(ImageFilter.GaussianBlur(n)), 0, n // 2)
        dark.putalpha(mask.point(lambda a: round(a * strength)))
        self.image.alpha_composite(dark)

    def fill(self, shape, top, low=None, strength=1.0, soft=0, line=0, inside=None):
        """Paints the path that shape(context) leaves, from one colour above to another below; returns its mask."""
        s = cairo.ImageSurface(cairo.FORMAT_ARGB32, *self.image.size)
        c = cairo.Context(s)
        c.scale(self.k, self.k)
        shape(c)
        _, y0, _, y1 = c.path_extents()
        g = cairo.LinearGradient(0, y0, 0, y1)
        g.add_color_stop_rgba(0, *rgb(top), strength)
        g.add_color_stop_rgba(1, *rgb(low or top), strength)
        c.set_source(g)
        c.set_line_width(line)
        c.set_line_cap(cairo.LINE_CAP_ROUND)
        c.set_line_join(cairo.LINE_JOIN_ROUND)
        c.stroke() if line else c.fill()
        layer = Image.frombuffer("RGBa", self.image.size, bytes(s.get_data()), "raw", "BGRa", s.get_stride(), 1).convert("RGBA")
        if inside:
            layer.putalpha(ImageChops.multiply(layer.getchannel("A"), inside))
        if soft:
            self.shadow(layer.getchannel("A"), soft, 0.28)
        self.image.alpha_composite(layer)
        return layer.getchannel("A")

    def put(self, p, x, y, w, inside=None, soft=0):
        """A picture of width w with its top left at (x, y), cut off outside a mask."""
        w = round(w * self.k)
        p = p.resize((w, round(w * p.height / p.width)), Image.LANCZOS)
        layer = Image.new("RGBA", self.image.size)
        layer.paste(p, (round(x * self.k), round(y * self.k)))
        if inside:
            layer.putalpha(ImageChops.multiply(layer.getchannel("A"), inside))
        if soft:
            self.shadow(layer.getchannel("A"), soft, 0.3)
        self.image.alpha_composite(layer)


def all_of(who, made):
    """The cards by the names that the program asks for."""
    def at(card, width):
        return card.resize((width, round(width * card.height / card.width)), Image.LANCZOS)
    cards = Cards(who, made)
    found = {"OrvelRecordingBadgeBase": at(cards.recording(), 600), "OrvelIntroductionPosterV5": at(cards.poster(), 1586)}
    found = {persona_name(name, who): card for name, card in found.items()}
    found["AppIcon" if who == "orvel" else "IrvessaRuntimeAppIcon"] = at(cards.icon().crop((64, 62, 960, 958)), 512)
    return {**found, "badge": at(cards.badge(), 252)}


def theme(made, folder):
    """The application's icon in all sizes, as an icon theme wants them: the smaller, the closer."""
    icon = Cards("orvel", made).icon()
    for size in ICON_SIZES:
        place, edge = folder / f"{size}x{size}" / "apps", 64 if size > 32 else 84
        place.mkdir(parents=True, exist_ok=True)
        card = icon.crop((edge, 2 * edge - 66, 1024 - edge, 958))
        card.resize((size, size), Image.LANCZOS).save(place / "brivanta.png", optimize=True)
