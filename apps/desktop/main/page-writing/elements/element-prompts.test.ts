/*
 * Checks that the prompt templates and the code that reads the replies agree with each other. For
 * each kind of element, the prompt is built as for a real request, its own example is taken out
 * and given to `finishDeviceElement` as if a model had answered it. Further tests follow a block
 * that falls back to markup, and compare the template files with the prompts in use. A change to a
 * template's example or to a reader can therefore fail here.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { ElementJobPayload, ElementSurface } from '#shared/page/making/element-job.ts';
import { createPromptLoader, PROMPTS_ROOT } from '../prompts/prompt-loader.ts';
import { deviceElementBegin, deviceElementVars, elementIdHint } from './device-request.ts';
import { finishDeviceElement } from './finish-element.ts';
import { scriptsOf } from './written-markup.ts';

/**
 * A warning of the loader fails the test, because `expect.unreachable` throws.
 */
const loader = createPromptLoader({
  logger: { warn: (line) => expect.unreachable(line) },
  promptsRoot: PROMPTS_ROOT,
});

/**
 * The plain `figure` has no source, and "A boat" names no known type, so it is the one drawn by
 * eye.
 */
const ASKED: readonly [kind: string, source?: string][] = [
  ...['table', 'chart', 'diagram', 'quiz', 'form', 'block', 'game', 'simulation', 'figure'].map(
    (kind) => [kind] as [string],
  ),
  ...['graph', 'venn', 'floor-plan', 'geometry'].map((type) => ['figure', type] as [string, string]),
];

const asked = (kind: string, source: string | undefined, surface: ElementSurface) =>
  ({
    pagePath: '~local/a.html',
    rel: 'a.html',
    pendingId: 'lxp_prompts',
    description: 'A boat',
    device: true,
    kind,
    source,
    surface,
    context: { before: '', after: '', heading: '', title: '', lang: '', classes: [], pageHasBoot: false },
  }) as ElementJobPayload;

const steps = { wire: async (form: string) => form, check: (markup: string) => markup, warn() {}, tag: '' };
/**
 * Takes everything from the first opening mark to the last closing one. A template without an
 * example makes the test throw here.
 */
const exampleIn = (prompt: string) => /<example>([\s\S]*)<\/example>/.exec(prompt)![1]!;

it.each(ASKED)('a model that answers like the example makes a %s (%s)', async (kind, source) => {
  for (const surface of ['doc', 'deck', 'page'] as const) {
    const payload = asked(kind, source, surface);
    const { prompt, vars } = deviceElementBegin(payload);
    const text = loader.buildPrompt(prompt, vars);
    // A place left unfilled would show as braces, and a missing value as the word `undefined`.
    expect(text).not.toMatch(/\{\{|\}\}|undefined/);
    // No `markup` flag is sent, so whether the example is read as JSON or as markup depends on
    // `schemaFor`, as in a first real reply.
    const made = await finishDeviceElement(payload, { reply: exampleIn(text) }, steps);
    // A document's table is a plain one.
    const mark = kind === 'table' && surface === 'doc' ? '<table' : elementIdHint('lxp_prompts');
    expect(made).toMatchObject({ done: true, outerHTML: expect.stringContaining(mark) });
  }
});

it('a block of no known type is written as markup', async () => {
  const payload = asked('block', undefined, 'doc');
  // The builder can't read this type, and `other` is the one answer that asks for a second round
  // instead of failing.
  const made = await finishDeviceElement(payload, { reply: '{"type": "other", "title": "Miles"}' }, steps);
  expect(made).toEqual({ markup: { prompt: 'element/markup', vars: deviceElementVars(payload, true) } });
  const { prompt, vars } = (made as { markup: { prompt: string; vars: object } }).markup;
  const reply = exampleIn(loader.buildPrompt(prompt, vars as Record<string, string>));
  // In the second round `markup: true` is needed: a block has a schema, so without the flag the
  // reply would be read as JSON again.
  expect(await finishDeviceElement(payload, { reply, markup: true }, steps)).toMatchObject({ done: true });
});

it('each template of an element is used, and scripts are mended as the example shows', () => {
  const used = ASKED.map(([kind, source]) => deviceElementBegin(asked(kind, source, 'doc')).prompt);
  const files = readdirSync(join(PROMPTS_ROOT, 'element')).map(
    (name) => `element/${name.replace(/\.md$/, '')}`,
  );
  // Comparing sets works both ways: a file that no kind asks for fails, and so does a prompt
  // without a file. The two names added by hand are not reached through `deviceElementBegin`.
  expect(new Set([...used, 'element/mend', 'element/quiz-check'])).toEqual(new Set(files));
  const [script] = scriptsOf(exampleIn(loader.buildPrompt('element/mend')));
  expect(script).not.toHaveProperty('error');
});
