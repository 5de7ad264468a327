// Played against a real `llama-server` when LX_DEVICE_ENGINE and LX_DEVICE_MODEL name one and its model.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { CompletionRequest, LxInferClient } from './connection/engine-client.ts';
import { EngineSupervisor } from './process/supervisor.ts';

/**
 * Unless both are set, the whole group is skipped.
 */
const { LX_DEVICE_ENGINE: binaryPath = '', LX_DEVICE_MODEL: modelPath = '' } = process.env;
const within = { timeout: 60_000, interval: 50 };

describe.skipIf(!binaryPath || !modelPath)('a real engine', () => {
  const userDataPath = mkdtempSync(join(tmpdir(), 'lx-real-engine-'));
  // One engine serves the whole group, since loading a model takes long. The tests therefore share
  // its slots, and the one that kills it stands last.
  const supervisor = new EngineSupervisor(
    { userDataPath, binaryPath, engine: { modelPath, slots: 2, ctxPerSlot: 4096, kvType: 'q8_0' } },
    { logger: { info() {}, warn() {} } },
  );
  let client: LxInferClient;
  let prompt: number[];
  // Collects the streamed text next to what the client returns at the end. Temperature 0 makes the
  // choice of tokens greedy; a test can override any of these fields.
  const ask = async (request: Partial<CompletionRequest> = {}, onPiece = (_text: string) => {}) => {
    let text = '';
    const wanted = { slot: 0, tokens: prompt, maxTokens: 40, temperature: 0, ...request };
    const end = await client.complete(wanted, (piece) => {
      text += piece.text;
      onPiece(piece.text);
    });
    return { text, ...end };
  };

  beforeAll(async () => {
    client = await supervisor.start();
    // The model's own template writes the prompt, and `parseSpecial` turns its marks into single
    // tokens. The sentence is repeated ten times so that reading everything differs clearly from
    // reading just a few new tokens.
    const rendered = await client.applyTemplate([
      { role: 'system', content: 'You help.' },
      { role: 'user', content: 'Say something about the sea. '.repeat(10) },
    ]);
    prompt = await client.tokenize(rendered, { addSpecial: true, parseSpecial: true });
  }, 300_000);
  afterAll(async () => {
    await supervisor.stop();
    rmSync(userDataPath, { recursive: true, force: true });
  });

  test('it tells what it is and what it takes', () => {
    expect(client.info).toMatchObject({ slots: 2, build: expect.stringMatching(/./) });
    // The engine may give a slot more context than was asked for, so this is a lower bound.
    expect(client.info.ctxPerSlot).toBeGreaterThanOrEqual(4096);
    expect(supervisor.cost.weightsBytes).toBeGreaterThan(0);
    expect(supervisor.cost.kvBytesPerSlot).toBeGreaterThan(0);
  });

  test('reading ahead saves reading, also from a saved slot', async () => {
    // With no tokens to write, the engine just reads the prompt into the slot. Nothing is cached
    // yet, because no earlier test asked a question.
    const read = await ask({ maxTokens: 0 });
    expect(read).toMatchObject({ text: '', cut: false, cachedTokens: 0, readTokens: prompt.length });
    await client.saveSlot(0, 'prefix-test.bin');
    const longer = { tokens: [...prompt, ...(await client.tokenize('And'))] };
    expect((await ask(longer)).readTokens).toBeLessThan(10);
    // Emptied first, so that the short reading below can come only from the restored file.
    await client.eraseSlot(0);
    await client.restoreSlot(0, 'prefix-test.bin');
    expect((await ask(longer)).readTokens).toBeLessThan(10);
    await expect(client.restoreSlot(0, 'missing.bin')).rejects.toThrow();
  });

  test('an answer follows its grammar and comes with all of its tokens', async () => {
    const sampling = { repeatPenalty: 1.1, repeatLastN: 64, dryMultiplier: 0.8, drySequenceBreakers: ['\n'] };
    // Allows "{", three letters from a to c, and then "é😀}", characters that take several bytes
    // each and so may be spread over tokens.
    const grammar = 'root ::= "{" [a-c]{3} "é😀}"';
    const answer = await ask({ grammar, sampling, preserved: ['</think>'] });
    expect(answer.text).toMatch(/^\{[abc]{3}é😀\}$/u);
    expect(answer.tokens).toEqual(await client.tokenize(answer.text));
    expect(answer).toMatchObject({ cut: false });
    const stopped = await ask({ grammar, stop: ['é'] });
    // What comes before the stop word is "{" and three letters, so 4 characters; the stop word
    // itself isn't part of the text.
    expect([stopped.text.length, stopped.stoppedBy]).toEqual([4, 'é']);
    // This grammar has no end that the model must reach, so the limit of 5 tokens cuts the answer.
    expect(await ask({ grammar: 'root ::= [a-c]+', maxTokens: 5 })).toMatchObject({
      cut: true,
      writeTokens: 5,
    });
    await expect(ask({ grammar: 'root ::= (' })).rejects.toMatchObject({ status: 400 });
  });

  test('when it is killed, one answer fails and the next works', async () => {
    // Long enough that the kill at the first piece falls in the middle of the answer.
    const endless = { grammar: 'root ::= [a-c]+', maxTokens: 3000 };
    await expect(ask(endless, () => process.kill(supervisor.pid!, 'SIGKILL'))).rejects.toThrow();
    // Questions fail while the engine loads again, so they are repeated until one is answered.
    await vi.waitFor(() => ask(), within);
  }, 120_000);
});
