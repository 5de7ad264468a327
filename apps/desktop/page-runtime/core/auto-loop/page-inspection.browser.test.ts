import { afterEach, expect, test, vi } from 'vitest';
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { openFrame } from '../test-frame.ts';
import { installAutoLoop, MAX_HTML_CHARS, readSource } from './page-inspection.ts';

installAutoLoop();
const page = window as { LXReactiveRuntime?: unknown };
afterEach(() => {
  delete page.LXReactiveRuntime;
});

/** A page with a data runtime, and a function that asks it. */
function open(app?: object) {
  if (app) page.LXReactiveRuntime = { app };
  const { hear, posted } = openFrame('<p>words</p>');
  let id = 0;
  return async (op: string, payload?: unknown) => {
    hear('autoloop:cmd', { requestId: String(++id), op, payload });
    await expect.poll(() => posted('autoloop:response').length).toBe(id);
    const { requestId, ...answer } = posted('autoloop:response')[id - 1]!;
    expect(requestId).toBe(String(id));
    return answer;
  };
}

const quiz = (more: object = {}) => ({
  sources: { notes: {}, quiz: { writeKey: 'key' } },
  data: { quiz: { q1: '', revision: 7 }, _status: { quizSaved: 'yes', notesSaved: true, notesMessage: 3 } },
  save: vi.fn(async () => {}),
  ...more,
});

test('a page without a data runtime collects nothing', async () => {
  const ask = open();
  expect((await ask('inspect')).result).toMatchObject({ noRuntime: true, html: '', alias: null });
  expect((await ask('save-entry')).result).toEqual({ ok: false, error: 'no-runtime' });
  expect((await ask('status', { alias: 'quiz' })).result).toEqual({ saved: false, error: false, message: '' });
  expect(await ask('dance')).toEqual({ error: 'unknown op: dance' });
});

test('a long document is read to its end', async () => {
  const ask = open(quiz());
  const style = document.createElement('style');
  style.textContent = 'section > p { content-visibility: auto; contain-intrinsic-height: 60px }';
  const text = document.createElement('section');
  text.setAttribute('data-lx-doc-tab', '');
  text.append(
    ...Array.from({ length: 200 }, (_, i) => {
      const line = document.createElement('p');
      line.textContent = `Question ${i}`;
      return line;
    }),
  );
  document.body.append(style, text);
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  expect((await ask('inspect')).result).toMatchObject({ html: expect.stringContaining('Question 199') });
  expect(getComputedStyle(text.firstElementChild!).contentVisibility).toBe('auto');
});

test('the first source with a key is what the page collects', async () => {
  const round: Record<string, unknown> = {};
  round.self = round;
  expect((await open(quiz())('inspect')).result).toMatchObject({
    alias: 'quiz',
    writeKey: 'key',
    skeleton: { q1: '', revision: 7 },
  });
  expect((await open(quiz({ data: { quiz: round } }))('inspect')).result).toMatchObject({ skeleton: null });
  expect((await open(quiz({ sources: { a: {} } }))('inspect')).result).toMatchObject({
    alias: null,
    skeleton: {},
  });
});

test('an entry is saved over the present data, with the marks of a finished attempt', async () => {
  const app = quiz();
  const ask = open(app);
  const entry = { q1: 'a', attemptId: 'mine', completionStatus: 'open' };
  const times = { startedAtIso: '2030-01-01T00:00:00.000Z' };
  expect((await ask('save-entry', { alias: 'quiz', entry, ...times, expectWriteKey: 'key' })).result).toEqual({
    ok: true,
  });
  expect(app.save).toHaveBeenCalledExactlyOnceWith('quiz', {
    q1: 'a',
    schemaContract: ASSESSMENT_ENTRY_CONTRACT,
    attemptId: expect.stringMatching(/^al-\d+-[a-z0-9]{1,8}$/),
    revision: 1,
    startedAtUtc: times.startedAtIso,
    submittedAtUtc: expect.any(String),
    completionStatus: 'completed',
  });
  expect((await ask('save-entry', { alias: 'quiz', expectWriteKey: 'old' })).result).toEqual({
    ok: false,
    error: 'page-changed',
  });
  await ask('save-entry');
  expect(app.save).toHaveBeenLastCalledWith('notes', expect.anything());
  app.save.mockRejectedValueOnce(new Error('full'));
  expect((await ask('save-entry')).result).toEqual({ ok: false, error: 'full' });
  expect((await open(quiz({ sources: {} }))('save-entry')).result).toEqual({
    ok: false,
    error: 'no-write-source',
  });
});

test('only a flag that is true says that something was saved', async () => {
  const ask = open(quiz());
  expect((await ask('status', { alias: 'quiz' })).result).toMatchObject({ saved: false });
  expect((await ask('status', { alias: 'notes' })).result).toEqual({ saved: true, error: false, message: '3' });
});

test('the digest holds the scripts written into the page, then its text when there is room', () => {
  const script = (more: string, length: number) => `<script type="x" ${more}>${'s'.repeat(length)}</script>`;
  const ours = () => readSource().replace(/<script>(?!s+<).*?<\/script>\n?/gs, '');
  openFrame(
    `${script('', 39)}${script('', 40)}${script('src="data:,"', 50)}${script('data-lx-autoloop', 50)}<p>a
      <b>b</b></p><div data-veskarune-overlay="toast">tool</div><p hidden>answer</p>`,
  );
  expect(ours()).toBe(`<script>${'s'.repeat(40)}</script>\n<page-text>a b</page-text>`);
  openFrame(`${script('', MAX_HTML_CHARS)}${script('', 50)}<p>text</p>`);
  expect(ours()).not.toContain('page-text');
  expect(readSource().length).toBeLessThan(MAX_HTML_CHARS + 200);
  openFrame(`<p>${'t'.repeat(30_000)}</p>`);
  expect(ours()).toBe(`<page-text>${'t'.repeat(20_000)}</page-text>`);
});
