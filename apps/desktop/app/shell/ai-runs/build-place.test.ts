import { expect, test } from 'vitest';
import { titleFor } from './build-place.ts';

test.each([
  ['Please write me a plan for the fair. It has to be short', 'A plan for the fair'],
  ['春のお祭りの計画を書いて。来週までに必要です。', '春のお祭りの計画を書いて'],
  ['写一份春季集市的计划，内容包括预算和时间表', '写一份春季集市的计划'],
  ['A letter to Dr. Lindqvist. Keep it short', 'A letter to Dr. Lindqvist'],
  ['Einladung zum 50. Geburtstag, am Samstag im Garten', 'Einladung zum 50. Geburtstag'],
  ['A page on version 2.5 of the app', 'A page on version 2.5 of the app'],
])('%s', (request, title) => {
  expect(titleFor(request)).toBe(title);
});
