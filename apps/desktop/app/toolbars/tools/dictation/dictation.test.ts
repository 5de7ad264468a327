/*
 * Checks the parts of dictation that need neither microphone nor browser: how a transcript becomes
 * pieces, how a document's language picks a recognition language, and how samples are cut into
 * speech. Transcripts go through `said`, which turns the pieces into a short string to compare.
 */
import { expect, test } from 'vitest';
import { SpeechCutter } from './device-recognizer.ts';
import { COMMANDS, voiceLangFor } from './languages.ts';
import { dictationPieces } from './pieces.ts';

/** "/" is a line end and "//" a paragraph. */
function said(transcript: string, lang = 'en-US'): string {
  return dictationPieces(transcript, lang)
    .map((piece) => ('text' in piece ? `[${piece.text}]` : 'line' in piece ? '/' : '//'))
    .join('');
}

test.each([
  ['hello new line world', '[hello]/[world]'],
  ['Hello,  New Line. World', '[Hello,]/[World]'],
  ['new paragraph new line', '///'],
  ['that is new', '[that is new]'],
  ['well comma yes full stop', '[well, yes.]'],
  ['question mark', '[?]'],
  ['', ''],
])('%j becomes %s', (transcript, pieces) => expect(said(transcript)).toBe(pieces));

test('each language has its own phrases, and one without any keeps every word', () => {
  expect(said('Guten Tag Komma Ada neue Zeile', 'de-DE')).toBe('[Guten Tag, Ada]/');
  expect(said('oui point d’exclamation', 'fr')).toBe('[oui!]');
  expect(said('ciao  new line', 'it-IT')).toBe('[ciao new line]');
});

// The first phrase that matches is taken, so "punto" before "punto y coma" would leave "y coma" as
// text.
test('no phrase hides a longer one behind it', () => {
  for (const commands of Object.values(COMMANDS)) {
    commands.forEach(({ words }, at) => {
      expect(commands.slice(at + 1).filter((later) => later.words.startsWith(`${words} `))).toEqual([]);
    });
  }
});

test.each([
  ['pt', 'pt-BR'],
  ['PT-pt', 'pt-PT'],
  [' de-AT ', 'de-DE'],
  ['eo', 'en-US'],
  ['', 'en-US'],
])('a document in %j is dictated in %s', (lang, tag) => expect(voiceLangFor(lang)).toBe(tag));

test('speech is cut where somebody takes a breath, and silence alone is nothing', () => {
  const cutter = new SpeechCutter();
  const tenths = (count: number, loudness: number) =>
    Array.from({ length: count }, () => cutter.add(new Float32Array(1600).fill(loudness))?.length).filter(
      Boolean,
    );
  expect(tenths(50, 0)).toEqual([]);
  expect(cutter.rest()).toBeNull();
  // Ten loud portions and seven quiet ones make the piece; the other thirteen quiet ones yield
  // nothing.
  expect([...tenths(10, 0.2), ...tenths(20, 0)]).toEqual([17 * 1600]);
  // The end of the earlier silence is still held and counts towards the 200.
  expect(tenths(210, 0.2)).toEqual([200 * 1600]);
});
