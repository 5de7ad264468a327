/*
 * Covers two separate things: who gets asked for a teammate's picture and how long an answer
 * holds, and which pixels count as a letter on a flat field. The first test is one course of
 * installing, replacing and removing a source, so each step builds on the state left by the one
 * before. The others hand plain arrays of numbers to the pixel functions and need neither canvas
 * nor image.
 */
import { expect, test } from 'vitest';
import { askTeammateAvatar, avatarSrcNow, installAvatarSource } from './avatar-source.ts';
import { distToSegment, dominant, isLetterPlaceholder, type Rgb } from './letter-placeholder.ts';

const HERE = 'http://app.example';
const ANN = '/api/v1/avatars/ann.png';

test('a host hands pictures out once for all who show them, and not after another has taken its place', async () => {
  expect(avatarSrcNow('ann', ANN, HERE)).toBe(ANN);
  let asked = 0;
  // Requests stay open until the test settles them by position: 0 is ann's, 1 is ben's, as ann's
  // second call starts no request.
  const settled: ((src: string) => void)[] = [];
  installAvatarSource(() => {
    asked++;
    return new Promise((settle) => settled.push(settle));
  });
  expect(avatarSrcNow(null, 'data:image/png;base64,x', HERE)).toBe('data:image/png;base64,x');
  expect(avatarSrcNow(null, ANN, HERE)).toBeNull();
  expect(avatarSrcNow('ann', ANN, HERE)).toBeUndefined();
  const both = [askTeammateAvatar('ann', ANN), askTeammateAvatar('ann', ANN)];
  expect(asked).toBe(1);
  settled[0]!('blob:ann');
  expect(await Promise.all(both)).toEqual(['blob:ann', 'blob:ann']);
  expect(avatarSrcNow('ann', ANN, HERE)).toBe('blob:ann');

  const late = askTeammateAvatar('ben', '/ben.png');
  // Installed while ben's request is still open: whoever waits for it gets the old source's
  // answer, but that answer isn't kept for the new one.
  const remove = installAvatarSource(async (userId) => {
    if (userId === 'ben') throw new Error('not now');
    return 'https://elsewhere.example/ann.png';
  });
  settled[1]!('blob:ben');
  expect(await late).toBe('blob:ben');
  expect(avatarSrcNow('ben', '/ben.png', HERE)).toBeUndefined();
  expect([await askTeammateAvatar('ben', '/ben.png'), await askTeammateAvatar('ann', ANN)]).toEqual([
    null,
    null,
  ]);
  remove();
  expect(avatarSrcNow('ann', ANN, HERE)).toBe(ANN);
});

const GREEN: Rgb = [20, 120, 60];
const WHITE: Rgb = [255, 255, 255];

/** 1,600 pixels: each colour as often as it says, the first one for the rest. */
function pixels(field: Rgb, ...more: [colour: Rgb, count: number, alpha?: number][]): number[] {
  const rest = more.flatMap(([colour, count, alpha = 255]) =>
    Array.from({ length: count }, () => [...colour, alpha]).flat(),
  );
  // Four numbers make a pixel: 200 and 60 extra pixels are 1,040 numbers, which leaves 1,340
  // pixels for the field.
  const left = 1600 - rest.length / 4;
  return [...Array.from({ length: left }, () => [...field, 255]).flat(), ...rest];
}

// Each refusal meets a different limit: 40 stray pixels leave 97.5% on the line between the two
// colours, below 98.5%; 900 others leave the field 43.75%; the faint letter is about 41 from the
// field, below 56; 170 clear pixels leave 1,430 opaque, below 1,440.
test.each<[string, boolean, number[]]>([
  ['one flat colour', true, pixels(GREEN)],
  ['a white letter with smooth edges', true, pixels(GREEN, [WHITE, 200], [[138, 188, 158], 60])],
  ['a third colour', false, pixels(GREEN, [WHITE, 200], [[220, 30, 30], 40])],
  ['a field that covers less than half', false, pixels(GREEN, [WHITE, 500], [[250, 200, 40], 400])],
  ['a letter that hardly stands out', false, pixels(GREEN, [[50, 140, 80], 200])],
  ['a cut-out', false, pixels(GREEN, [WHITE, 170, 0])],
])('a picture of %s is a letter: %s', (_, isLetter, rgba) => {
  expect(isLetterPlaceholder(rgba)).toBe(isLetter);
});

// Channels are grouped in steps of 16, so 0 and 1 share a bucket while 16 and 17 fall in the next.
// With two colours in each, the first bucket wins.
test('the dominant colour is the mean of the fullest bucket, the earlier one of two', () => {
  expect(dominant([])).toBeNull();
  expect(
    dominant([
      [0, 0, 0],
      [16, 0, 0],
      [17, 1, 0],
      [1, 1, 1],
    ]),
  ).toEqual([0.5, 0.5, 0.5]);
  expect(distToSegment([5, 5, 0], [0, 0, 0], [10, 0, 0])).toBe(5);
  // The nearest point is held to the segment's end at 10, which leaves 3 across and 4 up, so 5.
  expect(distToSegment([13, 4, 0], [0, 0, 0], [10, 0, 0])).toBe(5);
  expect(distToSegment([3, 4, 0], [0, 0, 0], [0, 0, 0])).toBe(5);
});
