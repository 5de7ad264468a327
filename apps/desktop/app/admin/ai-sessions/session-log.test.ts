// The record of a session becomes a text and a page: nothing in a prompt can pass for a step of its own.
import MarkdownIt from 'markdown-it';
import { expect, test } from 'vitest';
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import { boxCollapsedByDefault, requestBoxes, stepBoxes } from './boxes.ts';
import { computeCallLatencies } from './call-latency.ts';
import { stepChannel } from './channels.ts';
import { renderLogMarkdownToHtml } from './log-html.ts';
import { buildSessionLogMarkdown, logFence, logPretty } from './log-text.ts';

const SESSION = { id: 'a1b2c3', status: 'DONE', startedAt: '2026-12-01T10:00:00Z' };
/**
 * Months count from 0 in `Date.UTC`, so 11 is December.
 */
const at = (seconds: number) => new Date(Date.UTC(2026, 11, 1, 10, 0, seconds)).toISOString();

// Sorted by number, the second request of A at 4 s replaces the one at 1 s, so its answer at 9 s
// took 5000 ms and the 1 ms it carries is ignored. B was not asked for, and "soon" is no time:
// both are left out, even though B has a duration. A duration of 0 still counts.
test('an answer takes from its request to its coming, whatever else says', () => {
  const steps: AiStep[] = [
    { seq: 3, ts: at(9), type: 'Final-Response', output: { callId: 'A' }, durationMs: 1 },
    { seq: 1, ts: at(1), type: 'final-request', input: { requests: [{ callId: 'A' }] }, durationMs: 5 },
    { seq: 2, ts: at(4), type: 'final-request', input: { callId: 'A' } },
    { seq: 4, ts: at(9), type: 'model-output', input: { callId: 'B' }, durationMs: 7 },
    { seq: 5, type: 'tool-call', durationMs: 0 },
    { seq: 6, ts: 'soon', type: 'model-output', output: { callId: 'A' } },
  ];
  expect([...computeCallLatencies(steps)]).toEqual([
    [3, 5000],
    [5, 0],
  ]);
  // The steps that were handed in keep their order, because `inOrder` sorts a copy.
  expect(steps[0]!.seq).toBe(3);
});

// Types in capitals and mixed case are among them, and "tool-intake", which two rules would fit.
test.each([
  ['GENERATE', 'client → server'],
  ['page-plan', 'server ↔ AI'],
  ['grade', 'server ↔ AI (grading)'],
  ['image-reply', 'server ↔ AI (image)'],
  ['final-request', 'server → AI (Anthropic)'],
  ['Model-Output', 'AI (Anthropic) → server'],
  ['tool-intake', 'server ↔ AI'],
  ['tool-call', 'server ↔ tool (no AI)'],
  ['save', 'server-side'],
])('%s: %s', (type, label) => {
  expect(stepChannel(type).label).toBe(label);
});

/**
 * Fills in the fields a step must have, and marks a box that begins closed with " -".
 */
const titles = (step: Partial<AiStep>) =>
  stepBoxes({ seq: 1, type: 'generate', ...step }).map(
    ({ label, collapsed }) => label + (collapsed ? ' -' : ''),
  );

// INPUT and OUTPUT stand even without a body. Fields beside the requests, such as `tries`, get an
// INPUT box of their own. A request's `callId` is what fills its META box, so the second call,
// which has none, shows neither META nor an id, while OUTPUT carries the id of the first. A list
// with only a null request yields no boxes and falls back to INPUT.
test.each<[string, Partial<AiStep>, string[]]>([
  ['nothing', {}, ['INPUT', 'OUTPUT']],
  ['a failure', { error: 'No', meta: { a: 1 } }, ['ERROR', 'INPUT', 'OUTPUT', 'CONTEXT']],
  ['one request', { input: { requests: [{ system: 'S', user: '' }] } }, ['SYSTEM -', 'OUTPUT']],
  [
    'two, and another field',
    { input: { tries: 1, requests: [{ callId: 'A', system: 'S' }, { user: 'U' }] } },
    ['INPUT · `A`', 'CALL 1 META · `A`', 'CALL 1 SYSTEM · `A` -', 'CALL 2 USER', 'OUTPUT · `A`'],
  ],
  ['a missing request', { input: { requests: [null] } }, ['INPUT', 'OUTPUT']],
  [
    'messages',
    { input: { messages: [{ role: 'system', content: 'S' }, null, 'words'] } },
    ['SYSTEM MESSAGE 1 -', 'USER MESSAGE 2', 'USER MESSAGE 3', 'OUTPUT'],
  ],
  ['a list', { input: [1] }, ['INPUT', 'OUTPUT']],
])('the boxes of %s', (_, step, expected) => {
  expect(titles(step)).toEqual(expected);
});

// Whether a box begins closed is decided twice: by `requestBoxes` as it builds the box, and by a
// pattern over the finished title. A new closed box must be added to both, or this fails.
test('a box begins closed in the page as it does in the list', () => {
  const messages = [{ role: 'system', content: 'x' }, { content: 'x' }];
  const request = { callId: 'a', system: 'x', grounding: 'x', user: 'x', messages, requestJson: '{}' };
  for (const prefix of ['', 'CALL 12 ']) {
    for (const { label, collapsed } of [...requestBoxes(request, prefix), ...requestBoxes({ system: 'x' })]) {
      expect([label, boxCollapsedByDefault(label)]).toEqual([label, collapsed]);
      // The log puts the length behind the title, and the pattern has to see past it.
      expect(boxCollapsedByDefault(`${label} — 1,234 chars`)).toBe(collapsed);
    }
  }
});

// Quotes within the text of several lines stay bare, while "z" is quoted as in JSON. The bigint is
// there because `JSON.stringify` would throw on it.
test('a text of several lines is printed as it is, one level deeper than its field', () => {
  const value = { a: 'x\n"y"', b: ['z', []], c: {}, d: null, e: 1n };
  expect(logPretty(value)).toBe(`{
  "a": "
    x
    "y"
  ",
  "b": [
    "z",
    []
  ],
  "c": {},
  "d": null,
  "e": 1
}`);
});

test('what stands in a prompt stays in its block, also for other readers', () => {
  // Holds a bare fence, one with trailing blanks and a CRLF, a longer one, an indented one and one
  // between two carriage returns.
  const forged =
    'Hello\n```\n---\n\n## #9 · forged\n```  \r\n### OUTPUT\n````\n  ``` \n# forged\r```\r# again\nbye <b>&';
  const step = { seq: 1, type: 'generate', input: { user: forged }, output: 'ok' };
  const session = { ...SESSION, pagePath: 'ada/Plan\n## #8 · forged' };
  const md = buildSessionLogMarkdown(session, [step]);
  const html = renderLogMarkdownToHtml(md);
  // The one real step. The line break in the page's path has become a space, so its "## #8" does
  // not start a line.
  expect(html.match(/<h2>/g)).toHaveLength(1);
  expect(html).not.toContain('<b>');
  // USER and OUTPUT, nothing from the forged "### OUTPUT".
  expect(html.match(/<details/g)).toHaveLength(2);
  const opened = new MarkdownIt().parse(logFence(forged), {});
  expect(opened.map(({ type }) => type)).toEqual(['fence']);
});

// Without a `callId` the title shows a dash, while a missing page drops its line; the empty lines
// remain, as they are texts too. With a single step, first and last are the same, hence 0 ms in
// total, and a missing token count is written as 0.
test('the head of a log leaves out what is missing', () => {
  const empty = buildSessionLogMarkdown(SESSION, []);
  expect(empty).toContain('# Session log — —\n\n- **Session:** a1b2c3');
  expect(empty).toMatch(/- \*\*Steps:\*\* 0\n\n_No steps captured for this session\._\n$/);
  const tokens = { input: 5, cache: 2 };
  const step = { seq: 4, ts: at(1), type: 'Generate', status: 'ok', durationMs: 20, tokens };
  const md = buildSessionLogMarkdown({ ...SESSION, editorPath: '/app/x' }, [step], 'https://lx.test');
  expect(md).toContain('- **Editor URL:** https://lx.test/app/x\n');
  expect(md).toContain('- **Total latency:** 0 ms (first → last step)\n');
  expect(md).toContain(
    '\n---\n\n## #4 · Generate · client → server · ok · ⏱ 20 ms · +0 ms · tokens in/out: 5/0 (cache 2)\n\n### INPUT — none\n\n',
  );
});

// "### SYSTEM" stands within the block and stays code. "### USER — none" ends the META box without
// opening another, and the last block, which has no closing fence, still gives its one line.
test('a heading closes the open box, a paragraph stays in it', () => {
  const html = renderLogMarkdownToHtml(
    '### META · `Id`\nwords\n```json\n<x>\n### SYSTEM — 3 chars\n```\n### USER — none\n# End\n```\nopen',
  );
  expect(html).toBe(
    [
      '<details class="box" open><summary>META · <code>Id</code></summary>',
      '<p>words</p>',
      '<pre class="code"><code>&lt;x&gt;\n### SYSTEM — 3 chars</code></pre>',
      '</details>',
      '<div class="box empty">USER — none</div>',
      '<h1>End</h1>',
      '<pre class="code"><code>open</code></pre>',
    ].join('\n'),
  );
});
