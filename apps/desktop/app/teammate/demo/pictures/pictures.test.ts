/*
 * Checks the drawn pictures by decoding their addresses back to SVG text and looking for telling
 * parts in it. Thumbnails are told apart by a colour or fill that belongs to their kind. Scenes
 * are checked by counting shapes, and the film by where its barbell stands.
 */
import { expect, test } from 'vitest';
import { mockThumbnail } from './thumbnail.ts';
import { mockVisualThumb } from './visual-thumb.ts';

const drawn = (address: string | null | undefined): string => decodeURIComponent(address!.split(',')[1]!);
const count = (svg: string, part: RegExp): number => svg.match(part)?.length ?? 0;

test.each([
  ['Talk.key', '', 'hsl('],
  ['Plan', 'application/pdf', '#b42318'],
  ['Letter.docx', '', '#2457c5'],
  ['Costs.xlsx', '', '#1d7a48'],
  ['Sea.heic', '', 'url(#land)'],
])('%s looks like its kind', (name, kind, part) => {
  const picture = mockThumbnail({ name, kind });
  expect(drawn(picture)).toContain(part);
  expect(mockThumbnail({ name, kind })).toBe(picture);
});

test('an archive has no picture, nor has an unknown ref', () => {
  expect(mockThumbnail({ name: 'All.zip', kind: '' })).toBeNull();
  // 'constructor' is a name that every plain object inherits, so a bare lookup would find
  // something for it.
  expect([mockVisualThumb('v-nothing'), mockVisualThumb('constructor')]).toEqual([null, null]);
});

test('a scene shows as many people as it says, and its film moves', () => {
  // Heads have a radius of 7.5 times the scale, and picnic uses 1.05 and 1.25.
  const heads = / r="(?:7\.875|9\.375)"/g;
  expect(count(drawn(mockVisualThumb('v-picnic')), heads)).toBe(9);
  expect(count(drawn(mockVisualThumb('v-picnic2')), heads)).toBe(6);
  const barbell = (atS: number) => /x="110" y="(\d+)"/.exec(drawn(mockVisualThumb('v-gym1', atS)))![1];
  // At 1.5π the sine is 1, so the bar stands 18 units higher: 120 - 18 = 102.
  expect([barbell(0), barbell(1.5 * Math.PI)]).toEqual(['120', '102']);
  expect(mockVisualThumb('v-run', 3)).toBe(mockVisualThumb('v-run'));
});

test('a program’s source has one to four words on each line', () => {
  const lines = new Map<string, number>();
  for (const [, y] of drawn(mockVisualThumb('s-code1')).matchAll(/y="(\d+)"[^>]* height="6"/g)) {
    lines.set(y!, (lines.get(y!) ?? 0) + 1);
  }
  expect(lines.size).toBe(13);
  expect([...lines.values()].every((words) => words <= 4)).toBe(true);
  expect(mockVisualThumb('s-code1')).not.toBe(mockVisualThumb('s-code2'));
});
