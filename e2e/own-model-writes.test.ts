// This computer's own model writes along in a document, and makes the words of a new one: with LX_DEVICE_ENGINE and
// LX_DEVICE_MODEL it is the one that they name, else a scripted one. What it says is its own; what counts is the form.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import { deviceReady, keepDevice, type Program, startProgram } from './program.ts';

/**
 * Both are usually unset. LX_DEVICE_MODEL also decides how strict the tests are: exact words are
 * expected only without it.
 */
const { LX_DEVICE_ENGINE, LX_DEVICE_MODEL } = process.env;
/**
 * The first two answers are JSON within a string, as the plan and the section are read as data.
 * The last is plain text with a reply in tags, which has to come out as content "At nine." and
 * replies ["And back?"].
 */
const ANSWERS = [
  {
    in: 'the language that the request is written in',
    answer:
      '{"lang":"en","title":"Boats","subtitle":"","kicker":"","sections":[{"title":"Big ones","holds":"ships"}]}',
  },
  { in: 'one section at a time', answer: '{"blocks":[{"type":"p","text":"They are big."}]}' },
  { in: 'You are Vyr', answer: 'At nine.<replies>And back?</replies>' },
];

let folder: string;
let program: Program;
let page: Page;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  // Four letters stand for a model when the environment names none.
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  writeFileSync(join(folder, 'answers.json'), JSON.stringify(ANSWERS));
  const scripted = fileURLToPath(
    new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
  );
  // The empty origin starts the program without a service. With || an empty variable counts as
  // unset, which ?? would not do.
  program = await startProgram('', {
    LX_DEVICE_ENGINE: LX_DEVICE_ENGINE || scripted,
    LX_DEVICE_MODEL: LX_DEVICE_MODEL || join(folder, 'model.gguf'),
    LX_SCRIPTED_ANSWERS: join(folder, 'answers.json'),
  });
  writeFileSync(join(program.workspace, 'Letter.html'), blankDocumentHtml('Letter'));
  page = await program.open();
  // Has to come before goto, since an init script runs from the next load on.
  await page.addInitScript(keepDevice);
  await page.goto(new URL('/app/~local/Letter.html', page.url()).href);
  await page.locator('iframe[src*="mode=edit"]').waitFor();
  await deviceReady(page);
});
afterAll(async () => {
  await program?.end();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Runs inside the page, where window.device is. The function is sent there without the variables
 * around it, so path and body go along as an argument. A missing body gives null.
 */
const ask = (path: string, body: object) =>
  page.evaluate(
    async (asked) => {
      const options = { stream: false, requestId: crypto.randomUUID() };
      const { body: answer } = await window.device.request(asked.path, asked.body, options);
      return JSON.parse(answer ?? 'null');
    },
    { path, body },
  );

/** Gives the events. */
const stream = (path: string, body: object): Promise<Record<string, unknown>[]> =>
  page.evaluate(
    (asked) =>
      new Promise((resolve) => {
        const options = { stream: true, requestId: crypto.randomUUID() };
        let text = '';
        // Chunks needn't end where an event does, so they are put together until null marks the
        // end. Then the text is split at blank lines, and slice(6) cuts "data: " from each event:
        // 'data: {"done":true}' becomes {"done":true}. Without that null the promise would stay
        // open.
        void window.device.request(asked.path, asked.body, options, (chunk) => {
          if (chunk !== null) text += chunk;
          else
            resolve(
              text
                .split('\n\n')
                .filter(Boolean)
                .map((event) => JSON.parse(event.slice(6))),
            );
        });
      }),
    { path, body },
  );

test('a document is planned and written, section by section', async () => {
  const { outline } = await ask('/ai/doc-autocomplete/outline-start', {
    kind: 'doc',
    request: 'boats',
    language: 'en',
  });
  // A model without training doesn't get to the end of a plan.
  if (LX_DEVICE_MODEL && !outline) return;
  expect(outline.sections.length).toBeGreaterThan(0);
  // The outline goes back whole with each request; index 0 asks for its first section, "Big ones"
  // in the scripted plan.
  const { blocks } = await ask('/ai/create/doc-section', { outline, index: 0, request: 'boats' });
  // A real model may write anything here, so for it the test asks only for a list.
  expect(blocks).toEqual(expect.any(Array));
  if (!LX_DEVICE_MODEL) expect(blocks).toEqual([{ type: 'p', text: 'They are big.' }]);
});

test('the words at the caret are gone on with', async () => {
  const context = { pagePath: '~local/Letter.html', kind: 'doc', title: 'Letter', block: 'The boat leaves at' };
  // The text around the caret is handed over once; the requests after it carry just the contextId
  // and the words before the caret.
  const { contextId } = await ask('/ai/doc-autocomplete/context', context);
  // What stands before the caret decides the mode: after a full stop and a space a sentence is
  // due, after the cut-off "da" the rest of a word.
  for (const [before, mode] of [
    ['The boat leaves every day. ', 'sentence'],
    ['The boat leaves every da', 'word'],
  ]) {
    const events = await stream('/ai/doc-autocomplete/stream', { contextId, before });
    expect(events.at(-1)).toMatchObject({ done: true, mode });
    // The model may have nothing to suggest, so any reason but an error will do.
    expect(events.at(-1)!.reason).not.toBe('error');
  }
  // An unknown contextId doesn't throw: the stream gives one closing event with the reason
  // "expired".
  const [expired] = await stream('/ai/doc-autocomplete/stream', { contextId: 'x', before: 'a' });
  expect(expired).toEqual({ done: true, suggestion: '', reason: 'expired' });
});

test('a message is answered in a chat that is still there after a restart', async () => {
  const events = await stream('/chat/send', { content: 'When does the boat leave?' });
  // The title is made from the question, without its question mark.
  expect(events[0]).toMatchObject({ type: 'start', thread: { title: 'When does the boat leave' } });
  const { message } = events.find(({ type }) => type === 'done') as {
    message: { status: string; content: string };
  };
  if (!LX_DEVICE_MODEL) expect(message).toMatchObject({ content: 'At nine.', replies: ['And back?'] });
  // The old window goes with the program, so the chat is read from a new one, by the id that the
  // first event gave.
  await program.kill();
  await program.start();
  const again = await program.open();
  const { id } = (events[0] as { thread: { id: string } }).thread;
  const kept = await again.evaluate(async (path) => (await fetch(path)).json(), `/api/v1/chat/threads/${id}`);
  // Compared with the answer that was streamed and not with fixed words, so it holds for a real
  // model too. The list must have exactly these two messages, in this order.
  expect(kept.messages).toMatchObject([{ role: 'user' }, { role: 'assistant', content: message.content }]);
});
