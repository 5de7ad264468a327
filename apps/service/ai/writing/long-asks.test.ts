/*
 * Times the scripted writer and the script maker on texts of 100,000 signs or more, and fails if
 * the four calls together take a second or longer.
 */
import { expect, test } from 'vitest';
import { sampleScript } from '../../audio/sample-script.ts';
import { writeHere } from './scripted-writer.ts';

/**
 * The x keeps the dots from ending the text, so a search for closing dots can't stop early.
 */
const DOTS = `about ${'.'.repeat(100_000)}x`;
const WORDS = 'Aa Bb '.repeat(100_000);

test.each([DOTS, WORDS])('however much somebody types for Vyr, it is read in a moment', (text) => {
  const page = { kind: 'doc', title: text, heading: text, doc: text };
  const began = performance.now();
  expect(writeHere(page, { before: text, instruction: text }).done).toBe(true);
  expect(writeHere(page, { before: text, element: { rank: true, hint: text } }).done).toBe(true);
  expect(writeHere(page, { before: text }).done).toBe(true);
  expect(sampleScript(text).script).toContain('Ada:');
  expect(performance.now() - began).toBeLessThan(1000);
});
