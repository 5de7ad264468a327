/*
 * Checks the scripted engine through the same client that the program uses, together with the
 * event reader and the sampling filter that this client builds on. Most tests start an engine in
 * their own process, ask it something, and compare the counts of read, cached and written tokens
 * with what the slot should know. `start` keeps the engine in a shared variable so that it is
 * stopped after each test, while the folder for saved slots lasts until the end. The last tests
 * need no engine and call the reader and the filter directly.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, test } from 'vitest';
import { schemaToGbnf } from '../grammar/builder.ts';
import { samplingBody } from './connection/client.ts';
import { readSse } from './connection/read-sse.ts';
import { type ScriptedEngine, type ScriptedEngineOptions, startScriptedEngine } from './test-engine.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-scripted-'));
let engine: ScriptedEngine | undefined;
const start = async (options?: ScriptedEngineOptions) => {
  // Options come after the folder, so a test can replace it.
  engine = await startScriptedEngine({ slotFolder: folder, ...options });
  return engine;
};
afterEach(async () => {
  await engine?.stop();
  engine = undefined;
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test('an answer is written in pieces, ends where it is told to, and what the slot knows isn’t read again', async () => {
  const { client, asked } = await start({ answer: () => 'Größe 😀 and END more' });
  const tokens = await client.tokenize('<|im_start|>A long enough beginning', { parseSpecial: true });
  const texts: string[] = [];
  const asking = { slot: 1, tokens, maxTokens: 100 };
  const first = await client.complete({ ...asking, stop: ['END'] }, ({ text }) => texts.push(text));
  expect(texts.join('')).toBe('Größe 😀 and ');
  expect(first).toMatchObject({ cut: false, stoppedBy: 'END', cachedTokens: 0, readTokens: tokens.length });
  // The slot knows this prompt from the first question, but its last token is read again each
  // time, hence 1.
  const second = await client.complete({ ...asking, maxTokens: 2 }, () => {});
  expect(second).toMatchObject({ cut: true, writeTokens: 2, readTokens: 1 });
  const whole = await client.complete(asking, () => {});
  // The full answer's tokens are those of its text; the end token that the server sends isn't
  // among them.
  expect(whole.tokens).toEqual(await client.tokenize('Größe 😀 and END more'));
  expect(asked[0]?.prompt).toBe('<|im_start|>A long enough beginning');
});

test('an answer follows its grammar when no script says more', async () => {
  const { client } = await start();
  const schema = {
    type: 'object',
    properties: {
      form: { type: 'string', enum: ['text', 'none'] },
      items: { type: 'array', items: { type: 'string', maxLength: 9 }, minItems: 2, maxItems: 4 },
      count: { type: 'integer' },
    },
    required: ['form', 'items', 'count'],
  };
  let text = '';
  await client.complete(
    { slot: 0, tokens: [65], maxTokens: 500, grammar: schemaToGbnf(schema) },
    (piece) => (text += piece.text),
  );
  // The made-up answer takes the first allowed value, the fewest items (2), and cuts each text at
  // its `maxLength`: "A quiet s" has 9 characters.
  expect(JSON.parse(text)).toEqual({ form: 'text', items: ['A quiet s', 'What peop'], count: 0 });
  // The underscore in the rule's name is refused, as a grammar that can't be parsed.
  await expect(
    client.complete({ slot: 0, tokens: [65], maxTokens: 1, grammar: 'a_b ::= "x"' }, () => {}),
  ).rejects.toThrow('parse grammar');
});

test('a stopped answer ends at once', async () => {
  // Pauses of 20 ms leave most of the answer unwritten when the first piece triggers the abort.
  const { client } = await start({ answer: () => ({ text: 'word '.repeat(500), msPerToken: 20 }) });
  const stop = new AbortController();
  const answer = client.complete({ slot: 0, tokens: [65], maxTokens: 900 }, () => stop.abort(), stop.signal);
  await expect(answer).rejects.toThrow(/abort/i);
});

test('a slot is saved, emptied and restored', async () => {
  const { client } = await start();
  const tokens = await client.tokenize('Something that takes long to read');
  const read = () => client.complete({ slot: 0, tokens, maxTokens: 0 }, () => {});
  await read();
  await client.saveSlot(0, 'prefix.bin');
  await client.eraseSlot(0);
  await client.restoreSlot(0, 'prefix.bin');
  // Just the last token is read, so the restored slot knew all the others.
  expect((await read()).readTokens).toBe(1);
  await expect(client.restoreSlot(0, 'other.bin')).rejects.toThrow('restore');
  // The failed restore has emptied the slot, so the whole prompt is read again.
  expect((await read()).readTokens).toBe(tokens.length);
});

/**
 * Cuts bytes and not characters: with size 1 or 2 the emoji, which has four bytes, arrives split.
 */
async function* pieces(bytes: Uint8Array, size: number) {
  for (let at = 0; at < bytes.length; at += size) yield bytes.subarray(at, at + size);
}

test.each([1, 2, 7, 1000])('events are read whole from pieces of %i bytes', async (size) => {
  // Holds both kinds of line ends, a comment line, an event whose two data lines form one JSON
  // value, and a last event without a blank line after it. "[DONE]" gives no value and doesn't end
  // the reading either.
  const text = 'data: {"a":"é😀"}\r\n\r\n: note\ndata: [1,\ndata:2]\n\ndata: [DONE]\n\ndata: "last"';
  const read: unknown[] = [];
  for await (const value of readSse(pieces(new TextEncoder().encode(text), size))) read.push(value);
  expect(read).toEqual([{ a: 'é😀' }, [1, 2], 'last']);
});

test('an event that is no JSON, or never ends, fails the reading', async () => {
  const readAll = async (text: string) => {
    for await (const _ of readSse(pieces(new TextEncoder().encode(text), 2 ** 20)));
  };
  await expect(readAll('data: {oh\n\n')).rejects.toThrow('Invalid engine SSE JSON');
  await expect(readAll(`data: ${'x'.repeat(2 ** 23)}`)).rejects.toThrow('Engine SSE frame too large');
  // There is no blank line between the two data lines, so they belong to one event and its size is
  // their sum.
  await expect(readAll(`data: ${'x'.repeat(5e6)}\n`.repeat(2))).rejects.toThrow('Engine SSE frame too large');
});

test('only sound sampling values are sent', () => {
  // 1.5 is no whole number of tokens and NaN is no number, so both are left out instead of being
  // sent.
  const sampling = { repeatPenalty: 1.1, repeatLastN: 1.5, dryBase: Number.NaN, drySequenceBreakers: ['\n'] };
  expect(samplingBody(sampling)).toEqual({ repeat_penalty: 1.1, dry_sequence_breakers: ['\n'] });
  expect(samplingBody()).toEqual({});
});
