// Played against a real `llama-server` when LX_DEVICE_ENGINE and LX_DEVICE_MODEL name one and its model: it takes every grammar
// that we send, and its sessions answer.
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { FIGURE_TYPES } from '#shared/page/making/element-kinds.ts';
import { DEVICE_CHAT_TOOLS } from '../../chat/tools/chat-tools.ts';
import { schemaFor } from '../../page-writing/elements/schemas.ts';
import type { LxInferClient } from '../engine/connection/engine-client.ts';
import { slotFolder } from '../engine/paths.ts';
import { EngineSupervisor } from '../engine/process/supervisor.ts';
import { type AnswerSchema, schemaToGbnf } from '../grammar/builder.ts';
import { schemaToGbnfAfter, schemaValueGbnf } from '../grammar/opened-answer.ts';
import { answerShape } from '../jobs/answer-shape.ts';
import { CALL_MARKS, FORMATS, type ToolFormat } from '../layout/tool-formats.ts';
import { noToolCallGrammar, toolCallGrammar } from '../layout/tool-grammar.ts';
import { askListSchema } from '../tasks/classify.ts';
import { prefixStore } from './prefix-store.ts';
import { SessionManager } from './session-manager.ts';
import type { GenerateOptions, JobDone } from './session-types.ts';

const { LX_DEVICE_ENGINE: binaryPath = '', LX_DEVICE_MODEL: modelPath = '' } = process.env;

/**
 * Each kind here gives one schema, while figures below give one for each entry of `FIGURE_TYPES`.
 * A figure is listed under its type rather than as `figure`, so that a failure tells which one the
 * engine refused.
 */
const KINDS = ['table', 'chart', 'diagram', 'quiz', 'form', 'block', 'game'];
const elementSchemas = [
  ...KINDS.map((kind) => ({ kind, source: undefined })),
  ...FIGURE_TYPES.map((source) => ({ kind: 'figure', source })),
].map(({ kind, source }): [string, object] => [
  source ?? kind,
  schemaFor({ kind, source, description: '' } as Parameters<typeof schemaFor>[0])!,
]);

/** Of the tasks, from the files that hold nothing else. */
async function taskSchemas(): Promise<[string, object][]> {
  // Found by the ending of the file name, at whatever depth, so a new `-schemas.ts` file is tried
  // without being listed here. Importing it runs its module code.
  const folder = join(import.meta.dirname, '..');
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('-schemas.ts'),
  );
  const all = await Promise.all(files.map((name) => import(join(folder, name)) as Promise<object>));
  // Modules may export helpers beside their schemas. What has neither `type` nor `anyOf` is
  // dropped, and `?.` lets an export that is null or undefined pass through to the same end.
  const schemas = all.flatMap((one) => Object.entries(one)).filter(([, value]) => value?.type || value?.anyOf);
  const asked = DEVICE_CHAT_TOOLS.map(({ name, parameters }): [string, object] => [name, parameters]);
  // This schema is made by a call, so the search through the exports cannot come upon it.
  return [...schemas, ...asked, ['proposals', askListSchema(5, true)]];
}

const writing = {
  type: 'object',
  properties: { form: { type: 'string', enum: ['text', 'none'] }, text: { type: 'string', maxLength: 1999 } },
  required: ['form', 'text'],
};
/**
 * `now` adds a tool whose arguments are an empty object, which the grammar for calls has to allow
 * too.
 */
const tools = [
  { name: 'now', description: 'The time.', parameters: { type: 'object', properties: {} } },
  ...DEVICE_CHAT_TOOLS,
];

describe.skipIf(!binaryPath || !modelPath)('with a real engine', () => {
  const userDataPath = mkdtempSync(join(tmpdir(), 'lx-real-sessions-'));
  // Two slots, because the second test holds two sessions open at once.
  const supervisor = new EngineSupervisor(
    { userDataPath, binaryPath, engine: { modelPath, slots: 2, ctxPerSlot: 8192, kvType: 'q8_0' } },
    { logger: { info() {}, warn() {} } },
  );
  let client: LxInferClient;
  beforeAll(async () => {
    client = await supervisor.start();
  }, 300_000);
  // The engine is stopped before its folder goes, so that it no longer has files in there.
  afterAll(async () => {
    await supervisor.stop();
    rmSync(userDataPath, { recursive: true, force: true });
  });

  test('each grammar is taken', async () => {
    const shapes = ['object', 'text-first', 'keyed', 'pair'].map((name) => answerShape(writing, name)!);
    const formats = Object.keys(FORMATS) as ToolFormat[];
    // Pairs of a name for the failure message and a grammar. The type lets `undefined` in, as some
    // builders may return it; the loop below then fails on `toBeTypeOf('string')` with the name at
    // hand.
    const grammars: [string, string | undefined][] = [
      ...[...elementSchemas, ...(await taskSchemas())].map(([name, schema]): [string, string] => [
        name,
        schemaToGbnf(schema as AnswerSchema),
      ]),
      ...shapes.flatMap(({ open, schema }): [string, string | undefined][] => [
        [open, schemaToGbnfAfter(schema as AnswerSchema, open)],
        ...(open === '{"text":"' ? [] : [[`${open} alone`, schemaValueGbnf(schema, open)] as [string, string]]),
      ]),
      ...formats.map((format): [string, string | undefined] => [format, toolCallGrammar(format, tools)]),
      ...formats
        .filter((format) => format !== 'pythonic')
        .map((format): [string, string | undefined] => [`no ${format}`, noToolCallGrammar(format)]),
    ];
    // The loop passes for whatever list it is given, even a short one, so this holds the list to a
    // least length first.
    expect(grammars.length).toBeGreaterThan(30);
    const prompt = await client.tokenize('Go on.');
    // Twelve tokens at most: the test asks whether the engine takes the grammar, not whether the
    // answer is whole, so an answer that is cut short is good enough.
    const ask = (grammar?: string, more: object = {}) =>
      client.complete({ slot: 0, tokens: prompt, maxTokens: 12, grammar, ...more }, () => {});
    for (const [name, grammar] of grammars) {
      expect(grammar, name).toBeTypeOf('string');
      await expect(ask(grammar), `${name}: ${grammar}`).resolves.toBeTruthy();
    }
    // Above, the tool grammars bound the answer without triggers. Here each goes out once more
    // with its format's triggers and the call marks.
    for (const format of formats) {
      const lazy = { grammarFrom: FORMATS[format].triggers, preserved: CALL_MARKS };
      await expect(ask(toolCallGrammar(format, tools), lazy), format).resolves.toBeTruthy();
    }
  }, 120_000);

  test('sessions read ahead, answer in a form, and keep what was read', async () => {
    const files = prefixStore({
      folder: join(userDataPath, 'kept'),
      slotFolder: slotFolder(userDataPath),
      routingVersion: 1,
      info: () => client.info,
    });
    const manager = new SessionManager({
      client,
      rolePrefix: () => ({ system: 'You write. '.repeat(50) }),
      prefixFiles: files,
      log: {
        info() {},
        // The sessions get over many failures with a warning, such as a prefix that could not be
        // saved. Here a warning throws where it is logged, so that such a failure shows in the
        // test.
        warn: (event, fields) => expect.fail(`${event} ${JSON.stringify(fields)}`),
        debug() {},
        isLevelEnabled: () => false,
      },
    });
    // The cast takes for granted that a place was given. A rejection would come through as an
    // object, and `generate` would then throw for an unknown session.
    const open = async () =>
      (await manager.open({ role: 'suggest', priority: 'fg', workspaceId: '', docId: '' })) as string;
    // Settles once the answer has ended, with the pieces joined into `text`. An answer that could
    // not be started has no `done` to wait for, so it fails the promise at once.
    const ask = (session: string, options: Omit<GenerateOptions, 'maxTokens'>) =>
      new Promise<JobDone & { text: string }>((resolve, fail) => {
        let text = '';
        const started = manager.generate(
          session,
          { maxTokens: 200, ...options },
          { token: (more) => (text += more), toolCall() {}, done: (done) => resolve({ ...done, text }) },
        );
        if (typeof started !== 'string') fail(new Error(started.rejected));
      });
    const session = await open();
    manager.setContext(session, { seg: 'stable', text: 'The document. '.repeat(100), rev: 1 });
    const pick = { type: 'object', properties: { form: { enum: ['text', 'none'] } }, required: ['form'] };
    // The revisions have to match what the session holds, or the answer is rejected as
    // `stale_rev`. A new session starts at 0 for both texts, and only the stable one has been set
    // so far.
    const first = await ask(session, { rev: { stable: 1, window: 0 }, task: 'Pick.', schema: pick });
    expect(first).toMatchObject({ status: 'ok' });
    expect(JSON.parse(first.text).form).toMatch(/^(text|none)$/);
    manager.setContext(session, { seg: 'window', text: 'Here.', rev: 1 });
    const second = await ask(session, { rev: { stable: 1, window: 1 }, task: 'Pick.', schema: pick });
    // The role's text has 550 letters and the stable text 1400. Even at 8 letters a token that is
    // about 244 tokens, so staying below 200 shows that they were not read again for the changed
    // window.
    expect(second.usage.readTokens).toBeLessThan(200);
    const other = await ask(await open(), { rev: { stable: 0, window: 0 }, task: 'Say something.' });
    expect(other).toMatchObject({ status: 'ok', usage: { writeTokens: expect.any(Number) } });
    expect(other.usage.readTokens).toBeLessThan(200);
    // Both sessions have the same role text and so the same prefix, which is kept in one file.
    expect(await files.recent(0)).toHaveLength(1);
    expect(await manager.canCallTools()).toBeTypeOf('boolean');
    manager.dispose();
  }, 120_000);
});
