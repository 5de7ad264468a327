/*
 * Runs the prompt loader on real template files in a temporary folder that is made anew for each
 * test. `put` writes the templates, `loader` opens a loader on the folder, and what it logs is
 * gathered in `warnings`, so a test can compare both the text and the log. Both helpers read
 * `root` when they are called, so they work only after beforeEach has run.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createPromptLoader, resolvePromptCacheTtlMs } from './prompt-loader.ts';

let root: string;
let warnings: string[];
/**
 * Looks up `warnings` at each call, so lines land in the fresh array of the running test.
 */
const logger = { warn: (line: string) => void warnings.push(line) };
const loader = (cacheTtlMs = 0) => createPromptLoader({ logger, promptsRoot: root, cacheTtlMs });

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-prompts-'));
  warnings = [];
});
afterEach(() => {
  rmSync(root, { recursive: true });
  vi.unstubAllEnvs();
});

function put(files: Record<string, string>): void {
  for (const [name, text] of Object.entries(files)) {
    const path = join(root, `${name}.md`);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, text);
  }
}

// In the first row n is the number 5 and writes nothing, as the expected 'AC' shows. In the second
// the value of t comes out as it is: its braces are not read again, and $& is not taken for a
// replacement pattern. In the fourth d/e is taken in twice without counting as a cycle, since
// neither use is inside the other.
test.each<[string, Record<string, string>, Record<string, unknown>, string]>([
  [
    'parts and variables',
    { a: ' {{#if x}}A{{#if y}}B{{/if}}{{n}}C{{/if}}{{#unless x}}D{{/unless}} ' },
    { x: '1', n: 5 },
    'AC',
  ],
  [
    'a condition that doesn’t hold',
    { a: '{{#if x}}A{{/if}}{{#unless x}}{{t}}{{/unless}}' },
    { t: '{{x}} $& {{/if}}' },
    '{{x}} $& {{/if}}',
  ],
  ['names that every object has', { a: 'x{{#if constructor}}A{{/if}}{{toString}}' }, {}, 'x'],
  [
    'the same twice, side by side',
    { a: '{{> b}}{{>c }}', b: '1{{> d/e }}', c: '2{{> d/e}}', 'd/e': 'x' },
    {},
    '1x2x',
  ],
  ['room between parts', { a: 'a\n\n\n\n{{#if x}}b{{/if}}\n\n\nc' }, {}, 'a\n\nc'],
])('%s', (_, files, vars, text) => {
  put(files);
  expect(loader().buildPrompt('a', vars)).toBe(text);
  expect(warnings).toEqual([]);
});

test('what can’t be taken in leaves a gap and a line in the log', () => {
  put({ a: 'x{{> a}}{{> none}}{{> ../b}}' });
  expect(loader().buildPrompt('a')).toBe('x');
  expect(warnings).toEqual([
    '[prompt-include] cycle detected: "a" (via "a")',
    '[prompt-loader] file unavailable; using empty string',
    '[prompt-include] missing include "none" (via "a")',
    '[prompt-include] rejected include "../b" (via "a")',
  ]);
  // Thirteen files, n0 to n12, each take in the next. Twelve are written out, and the call for n12
  // stays as text although its file exists.
  put(Object.fromEntries(Array.from({ length: 13 }, (_, n) => [`n${n}`, `${n} {{> n${n + 1}}}`])));
  expect(loader().buildPrompt('n0')).toBe('0 1 2 3 4 5 6 7 8 9 10 11 {{> n12}}');
});

test.each([
  ['', 'Missing template name'],
  ['../a', 'Invalid template name'],
  ['a\\b', 'Invalid template name'],
  ['/etc/passwd', 'Invalid template path'],
])('no file is read for the name %j', (name, message) => {
  // A bad name asked for directly throws, while a bad include inside a template only logs a line.
  expect(() => loader().buildPrompt(name)).toThrow(message);
});

test('a changed file is read again after a while, and a device may have its own', () => {
  put({ a: 'one', 'device/a': 'device' });
  const [patient, eager] = [loader(60_000), loader(0)];
  expect([patient.buildPrompt('a'), eager.buildPrompt('a')]).toEqual(['one', 'one']);
  put({ a: 'two' });
  // Sets the file's time far back, so that it differs from the first one even when both writes
  // fall into the same tick. The eager loader must give 'two' although the file now looks older.
  utimesSync(join(root, 'a.md'), 1, 1);
  expect([patient.buildPrompt('a'), eager.buildPrompt('a')]).toEqual(['one', 'two']);
  // Set after the loader was made, so the prompt set has to be looked up at each build.
  vi.stubEnv('AI_PROMPT_SET', 'device');
  expect(eager.buildPrompt('a')).toBe('device');
});

test('how long templates are trusted', () => {
  expect(resolvePromptCacheTtlMs('T', { T: '0' }, logger)).toBe(0);
  // A value that is no number falls back to what an unset one gives, whereas '0' above is kept as
  // a real setting.
  expect(resolvePromptCacheTtlMs('T', { T: 'soon' }, logger)).toBe(resolvePromptCacheTtlMs('T', {}));
  expect(warnings).toEqual(['[prompt-cache] ignoring invalid T=soon']);
});

test('an element edit’s text is told apart into what stays and what changes', () => {
  put({
    system: 'You are Vyr.',
    'element-edit': '{{#if hasDrawing}}Lines.{{/if}}\n<<<LX_CACHE_BOUNDARY>>>\n{{elementHtml}}',
    'multi-element-edit': '{{count}}: {{elementsBlock}}',
  });
  const one = { elementHtml: '<p data-lx-draw>a</p>' };
  // What stands before the boundary joins the system prompt in the base, and what follows it is
  // the variable part.
  expect(loader().buildSystemPromptParts(one)).toEqual({
    base: 'You are Vyr.\n\nLines.',
    variable: one.elementHtml,
  });
  // The same element twice, so only the index differs. The selector is escaped in the result and
  // the markup is not.
  const element = { cssSelector: 'a > "b"', elementHtml: '<p>' };
  expect(loader().buildSystemPrompt({ elements: [element, element] })).toBe(
    `You are Vyr.\n\n2: ${[0, 1].map((n) => `<element index="${n}" selector="a &gt; &quot;b&quot;">\n\`\`\`html\n<p>\n\`\`\`\n</element>`).join('\n\n')}`,
  );
  // With nothing selected no task template is built, so the system prompt stands alone.
  expect(loader().buildSystemPromptParts()).toEqual({ base: 'You are Vyr.', variable: '' });
});
