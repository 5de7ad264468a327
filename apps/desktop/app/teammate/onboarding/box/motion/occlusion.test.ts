/*
 * Checks that a card is clipped only where an earlier one covers it. Fixed poses pin exact row
 * counts and the cases without clipping; random decks then project points of each clipped part and
 * look for an earlier opaque face around them. The last test takes the distances from the eye by
 * themselves.
 */
import { expect, test } from 'vitest';
import { toldAgainBy } from '../../../../../../../scripts/seeded-random.ts';
import { hiddenFrom, inQuad, planeFromEye, visibleRows } from './occlusion.ts';
import { type CardPose, type ClipCard, type ClipView, screenOf } from './projection.ts';

const CARD: ClipCard = { w: 500, h: 310, faceTop: 20, radius: 12 };
const VIEW: ClipView = { vw: 1280, vh: 800, persp: 1400, camX: 0, camY: 430, th: 58, ry: 0, s: 0.9 };
const at = (y: number, more: Partial<CardPose> = {}): CardPose => ({
  y,
  z: -130,
  lean: 13,
  clippable: true,
  opaque: true,
  ...more,
});

// The 64 is four steps of 16, as the hidden row is rounded up. A lean of 12.4 is 0.6 away from 13,
// past the 0.5 within which cards are compared.
test.each<[what: string, behind: Partial<CardPose>, before: Partial<CardPose>, rows: number]>([
  ['one that stands close before it hides most', {}, {}, 64],
  ['one that isn’t there to be clipped is whole', { clippable: false }, {}, 310],
  ['nothing hides behind a card that is taken out', {}, { opaque: false }, 310],
  ['nor behind one that leans otherwise', {}, { lean: 12.4 }, 310],
  ['nor behind one that has sunk', {}, { z: -600 }, 310],
])('%s', (_, behind, before, rows) => {
  expect(visibleRows(VIEW, CARD, [at(60, before), at(20, behind)])[1]).toBe(rows);
});

// The last pose passes over the one that isn't opaque and the one with lean 5, and is clipped by
// the first.
test('a card that hides nothing is passed over, up to the next that does', () => {
  const poses = [at(60), at(40, { lean: 5 }), at(30, { opaque: false }), at(20)];
  expect(visibleRows(VIEW, CARD, poses)).toEqual([310, 310, 64, 64]);
});

test('what is clipped was hidden: random boxes, cards and eyes', () => {
  const seed = Number(process.env.VITE_SEED ?? Math.floor(Math.random() * 1e9));
  let state = seed;
  const random = (from: number, to: number): number => {
    // The mask keeps 31 bits, so the state is never negative and its share of 2 ** 31 stays below
    // 1; the same seed gives the same run.
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return from + ((to - from) * state) / 2 ** 31;
  };
  let clipped = 0;
  for (let round = 0; round < 300; round++) {
    const view = {
      ...VIEW,
      th: random(0, 70),
      ry: random(-8, 8),
      s: random(0.4, 1.1),
      camX: random(-200, 200),
    };
    const standing = Math.round(random(0, 6));
    const poses = Array.from({ length: 8 }, (_, i) =>
      at(140 - i * random(2, 40), {
        z: -130 + (random(0, 1) > 0.7 ? random(-200, 90) : 0),
        lean: i < standing ? -31 : random(0, 1) > 0.8 ? 12.8 : 13,
        opaque: random(0, 1) > 0.1,
      }),
    );
    for (const [i, rows] of visibleRows(view, CARD, poses).entries()) {
      if (rows === CARD.h) continue;
      clipped++;
      const faces = poses
        .slice(0, i)
        .filter(({ opaque }) => opaque)
        .map((pose) => [
          screenOf(view, CARD, pose, 0, CARD.faceTop),
          screenOf(view, CARD, pose, CARD.w, CARD.faceTop),
          screenOf(view, CARD, pose, CARD.w, CARD.h),
          screenOf(view, CARD, pose, 0, CARD.h),
        ]);
      for (const x of [0, 120, 250, 499]) {
        for (const y of [rows, (rows + CARD.h) / 2, CARD.h]) {
          const point = screenOf(view, CARD, poses[i]!, x, y);
          // One face alone has to hold the point. The tolerance is wider than the 0.25 that
          // hiddenFrom uses.
          const isHidden = faces.some((face) => inQuad(face, point, 0.5));
          expect(isHidden, `round ${round}, card ${i} at ${x}, ${y}: ${toldAgainBy(seed)}`).toBe(true);
        }
      }
    }
  }
  // Whole cards are skipped above, so without this a visibleRows that clipped nothing would pass.
  expect(clipped).toBeGreaterThan(100);
});

test('the eye has each side of a card on its own side', () => {
  const [front, back] = [planeFromEye(VIEW, CARD, at(60)), planeFromEye(VIEW, CARD, at(20))];
  expect(Math.abs(back) - Math.abs(front)).toBeCloseTo(40 * 0.9 * Math.cos((13 * Math.PI) / 180), 1);
  // The flipped sign puts the eye between the two planes: di * dj is negative, and nothing counts
  // as hidden.
  expect(hiddenFrom(VIEW, CARD, at(20), at(60), back, -front)).toBeNull();
});
