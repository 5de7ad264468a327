// Floor plans: rooms to scale, packed as closely as their sizes allow.
import type { ElementBuildOptions } from '../builders/build-options.ts';
import { figureMarkup, leader, lineHeight, round, textMarkup } from './figure-frame.ts';
import { entriesOf, nameKey, textOf, trimmed } from './figure-values.ts';
import { type Box, LabelPlaces } from './label-places.ts';
import { packRooms, type Room } from './pack-rooms.ts';
import { textWidth, wrapped } from './text-size.ts';

export interface FloorPlanSpec {
  rooms: Room[];
  unit: string;
  entrance: { room: string; label: string };
  caption: string;
}

/**
 * Returns undefined when no room is left to draw. A bad room is dropped without harm to the
 * others, and a missing entrance is replaced by an empty object, so that its fields can still be
 * read.
 */
export function readFloorPlanSpec(value: unknown): FloorPlanSpec | undefined {
  const [answer] = entriesOf([value], 1);
  if (!answer || !Array.isArray(answer.rooms)) return undefined;
  // Number turns text that is no number into NaN, which fails both comparisons and so drops the
  // room.
  const isSize = (size: number) => size > 0 && size < 10_000;
  const rooms = entriesOf(answer.rooms, 10).flatMap((entry) => {
    const room = { name: trimmed(entry.name, 30), width: Number(entry.width), depth: Number(entry.depth) };
    return room.name && isSize(room.width) && isSize(room.depth) ? [room] : [];
  });
  if (!rooms.length) return undefined;
  const [entrance = {}] = entriesOf([answer.entrance], 1);
  return {
    rooms,
    unit: trimmed(answer.unit, 8) || 'm',
    entrance: { room: trimmed(entrance.room, 30), label: trimmed(entrance.label, 20) },
    caption: textOf(answer.caption, 200),
  };
}

const WIDTH = 560;
const MOST_HEIGHT = 430;
const WALL = 5;

/**
 * Packs the rooms, picks a door, and only then fixes the scale, since a door in a side wall takes
 * width from the plan. Labels go inside their room where they fit; otherwise a number stands for
 * the room, and its name and size move to a key below the plan. Places, boxes and labels keep the
 * order of spec.rooms, so one index serves them all.
 */
export function buildFloorPlanFigure(spec: FloorPlanSpec, options: ElementBuildOptions): string {
  const plan = packRooms(spec.rooms);
  const door = doorOf(spec, plan.places);
  // At a side door the arrow starts 28 outside the plan and the label 6 beyond that; 40 covers
  // both with a little to spare.
  const aside =
    door && (door.side === 'left' || door.side === 'right') ? textWidth(spec.entrance.label, 13) + 40 : 0;
  // A plan of 10 by 8 without a side door gets min(550 / 10, 430 / 8) = 53.75, so there the height
  // decides.
  const scale = Math.min((WIDTH - 2 * WALL - aside) / plan.width, MOST_HEIGHT / plan.height);
  const left = (WIDTH - plan.width * scale - aside) / 2 + (door?.side === 'left' ? aside : 0);
  const top = WALL + (door?.side === 'top' ? 50 : 0);
  const rooms = plan.places.map((place) => ({
    x: left + place.x * scale,
    y: top + place.y * scale,
    width: place.width * scale,
    height: place.height * scale,
  }));
  let bottom = top + plan.height * scale + WALL + (door?.side === 'bottom' ? 50 : 0);

  const places = new LabelPlaces({ x: 2, y: 2, width: WIDTH - 4, height: bottom - 4 });
  const key: string[] = [];
  // These wait until all rooms have been seen: a number set beside its room must avoid the rooms
  // labelled inside, and those are blocked one by one in the loop below.
  const late: (() => string)[] = [];
  const labels = rooms.map((box, i) => {
    const room = spec.rooms[i]!;
    const size = `${written(room.width)} × ${written(room.depth)} ${spec.unit}`;
    const inside = labelInside(room.name, size, box);
    if (inside) {
      places.block(box);
      return inside;
    }
    // push returns the new length, so the first entry gets 1, the same number that keyLines writes
    // before it.
    const number = String(key.push(`${room.name}, ${size}`));
    if (box.width > textWidth(number, 13) + 8 && box.height > 20) {
      places.block(box);
      return textMarkup(
        [number],
        box.x + box.width / 2,
        box.y + box.height / 2,
        'text-anchor="middle" font-weight="650"',
        13,
      );
    }
    late.push(() => besideRoom(number, box, places));
    return '';
  });

  const bar = scaleBar(plan.width, scale, spec.unit, left, bottom + 16);
  bottom += 34;
  const keyLines = key.flatMap((text, i) => wrapped(`${i + 1}  ${text}`, 13, WIDTH - 8));
  return figureMarkup(options, 'floor-plan', {
    width: WIDTH,
    height: bottom + keyLines.length * lineHeight(13) + 4,
    caption: spec.caption,
    says: spec.rooms
      .map((room) => `${room.name}: ${written(room.width)} × ${written(room.depth)} ${spec.unit}`)
      .join('; '),
    body: [
      ...rooms.map(
        (box) =>
          `<rect x="${round(box.x)}" y="${round(box.y)}" width="${round(box.width)}" height="${round(box.height)}" fill="currentColor" fill-opacity=".035" stroke="currentColor" stroke-width="${Math.min(WALL, 1 + Math.min(box.width, box.height) / 8)}"/>`,
      ),
      door
        ? doorMarkup(
            door,
            rooms[door.room]!,
            { left, top, width: plan.width * scale, height: plan.height * scale },
            spec.entrance.label,
          )
        : '',
      ...labels,
      ...late.map((draw) => draw()),
      bar,
      textMarkup(keyLines, 4, bottom + lineHeight(13) / 2, '', 13),
    ].join(''),
  });
}

/**
 * Tries three pairs of text sizes from large to small and takes the first at which name and
 * measures both fit; undefined sends the caller back to a number.
 */
function labelInside(name: string, size: string, box: Box): string | undefined {
  const [width, height] = [box.width - 2 * WALL - 4, box.height - 2 * WALL];
  for (const [large, small] of [
    [15, 13],
    [13, 12],
    [11, 11],
  ] as const) {
    const lines = wrapped(name, large, width * 0.93);
    // If the lines do not join up to the name again, wrapping has split a word or lost text, and a
    // smaller size is tried.
    const isWhole = lines.join(' ') === name;
    const high = lines.length * lineHeight(large) + lineHeight(small);
    if (!isWhole || high > height || textWidth(size, small) > width) continue;
    const x = box.x + box.width / 2;
    const top = box.y + (box.height - high) / 2;
    return (
      textMarkup(lines, x, top + lineHeight(large) / 2, 'text-anchor="middle" font-weight="650"', large) +
      textMarkup(
        [size],
        x,
        top + high - lineHeight(small) / 2,
        'text-anchor="middle" fill-opacity=".75"',
        small,
      )
    );
  }
  return undefined;
}

function besideRoom(number: string, box: Box, places: LabelPlaces): string {
  const from = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const place = places.place(from, { width: textWidth(number, 13) + 4, height: 17 }, 10);
  // The number is then left out of the plan, but the room keeps its line in the key.
  if (!place) return '';
  const text = textMarkup(
    [number],
    place.x + place.width / 2,
    place.y + 8.5,
    'text-anchor="middle" font-weight="650"',
    13,
  );
  return leader(from, place) + text;
}

type Side = 'bottom' | 'top' | 'left' | 'right';

/**
 * The index room serves both the spec's rooms and their places. The value at is a share of the
 * wall's length, so it holds at any scale: 0.5 is the middle.
 */
interface Door {
  room: number;
  side: Side;
  /** Where on the side, in the plan's own measure. */
  at: number;
}

/** On a wall of the room from which a straight way leads out of the plan. */
function doorOf({ entrance, rooms }: FloorPlanSpec, places: Box[]): Door | undefined {
  // No match gives -1, and places[-1] is undefined, so an unknown entrance means no door.
  const room = rooms.findIndex(({ name }) => nameKey(name) === nameKey(entrance.room));
  const box = places[room];
  if (!box) return undefined;
  for (const side of ['bottom', 'top', 'left', 'right'] as const) {
    const isUpright = side === 'bottom' || side === 'top';
    const [from, length] = isUpright ? [box.x, box.width] : [box.y, box.height];
    for (const share of [0.5, 0.3, 0.7, 0.15, 0.85]) {
      const at = from + length * share;
      // Every room beyond this wall counts, even one across a gap. Take a room from 0 to 4 with
      // another below it from 0 to 2: the way needs 0.4 free on either side, so 2 and 1.2 are
      // blocked and 2.8 is the first free place, a share of 0.7.
      const isFree = places.every((other) => {
        const [start, end] = isUpright ? [other.x, other.x + other.width] : [other.y, other.y + other.height];
        const isOutside = {
          bottom: other.y >= box.y + box.height - 1e-6,
          top: other.y + other.height <= box.y + 1e-6,
          left: other.x + other.width <= box.x + 1e-6,
          right: other.x >= box.x + box.width - 1e-6,
        }[side];
        return other === box || !isOutside || at + length * 0.1 <= start || at - length * 0.1 >= end;
      });
      if (isFree) return { room, side, at: share };
    }
  }
  return undefined;
}

function doorMarkup(
  { side, at }: Door,
  box: Box,
  plan: { left: number; top: number; width: number; height: number },
  label: string,
): string {
  const isUpright = side === 'bottom' || side === 'top';
  const length = isUpright ? box.width : box.height;
  // The share 0.14 stays under 0.15, the least distance of a door's middle from a corner, so the
  // door never reaches past the end of its wall.
  const half = Math.min(17, length * 0.14);
  const along = (isUpright ? box.x : box.y) + length * at;
  const wall = { bottom: box.y + box.height, top: box.y, left: box.x, right: box.x + box.width }[side];
  const edge = {
    bottom: plan.top + plan.height,
    top: plan.top,
    left: plan.left,
    right: plan.left + plan.width,
  }[side];
  // Down and right are the positive directions in SVG, so a length times out leads away from the
  // plan.
  const out = side === 'bottom' || side === 'right' ? 1 : -1;
  // The arrow starts beyond the edge of the whole plan and stops 7 short of the room's wall. The
  // two lie apart when the room is further in; doorOf has chosen a place where no room stands
  // between.
  const from = edge + out * 28;
  const tip = wall + out * 7;
  const leaf = isUpright
    ? `M${round(along - half)} ${round(wall)}H${round(along + half)}`
    : `M${round(wall)} ${round(along - half)}V${round(along + half)}`;
  const arrow = isUpright
    ? `M${round(along)} ${round(from)}V${round(tip)}m-5 ${6 * out}l5 ${-6 * out} 5 ${6 * out}`
    : `M${round(from)} ${round(along)}H${round(tip)}m${6 * out}-5l${-6 * out} 5 ${6 * out} 5`;
  const accent = 'style="stroke:var(--lx-accent-1)"';
  // Keeps a centred label in the picture when the door is near its left or right edge.
  const middle = Math.min(Math.max(along, textWidth(label, 13) / 2 + 2), WIDTH - textWidth(label, 13) / 2 - 2);
  const text = isUpright
    ? textMarkup([label], middle, from + out * 11, 'text-anchor="middle"', 13)
    : textMarkup([label], from + out * 6, along, `text-anchor="${out > 0 ? 'start' : 'end'}"`, 13);
  return `<path d="${leaf}" stroke-width="9" stroke-linecap="butt" ${accent}/><path d="${arrow}" stroke-width="2" ${accent}/>${label && text}`;
}

/** A length that one can count with. */
function scaleBar(planWidth: number, scale: number, unit: string, x: number, y: number): string {
  // Finds the longest of 1, 2 or 5 times a power of ten that is at most a third of the plan: a
  // width of 10 allows 3.33, so the bar is 2 long; a width of 18 allows 6, so it is 5.
  const power = 10 ** Math.floor(Math.log10(planWidth / 3));
  const length = power * ([5, 2, 1].find((factor) => factor * power <= planWidth / 3) ?? 1);
  const end = x + length * scale;
  return (
    `<path d="M${round(x)} ${round(y - 4)}v8m0-4H${round(end)}m0-4v8" stroke="currentColor" stroke-opacity=".7" stroke-width="1.5"/>` +
    textMarkup([`${written(length)} ${unit}`], end + 8, y, 'fill-opacity=".75"', 12)
  );
}

/**
 * Six digits hide the remains of binary fractions, and Number drops trailing zeros: 0.1 + 0.2
 * reads 0.3.
 */
function written(size: number): string {
  return String(Number(size.toPrecision(6)));
}
