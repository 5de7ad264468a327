import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { readRangeReply, unfence, withoutRemark } from '../../../ai-partner/element-edit/element-reply.ts';
import { keepUnsentText, unsentText } from '../../../core/form/unsent-text.ts';
import { currentNotices, dismissToast } from '../../../core/kit/notices/notices.ts';
import { BEFORE_SOFT_RELOAD_EVENT, STOP_AI_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import { dropHeld, getHeldItems, holdLinks } from '../../../create/materials/held.ts';
import { setOpenedPage, thisOpening } from '../../../editor/frame/page-opening.ts';
import { requestName } from '../../../editor/popup/begun-request.ts';
import { AiLockConflictError } from '../../../editor/reports/answer-reports.ts';
import { attachments, setAttachments } from '../../creating/flow/attachments.ts';
import { type OpenFile, openFile } from '../../open-page/open-file.ts';
import { pageViewer } from '../../open-page/page-viewer.ts';
import { aiRunning, clearStatus } from '../run-status.ts';
import { serveForTest, type TestService } from '../test-service.ts';
import {
  aiEditQueue,
  aiLockConflict,
  forgetWaitingEdits,
  leaveWaitingEdits,
  onAILockReleased,
  queueRefusedEdit,
} from './lock-queue.ts';
import { aiEditSeveralElements } from './multi-edit.ts';
import { onAIPromptRun, runWaitingPrompt } from './prompt-run.ts';
import { aiEditOneElement, aiEditScopedElement } from './scoped-edit.ts';
import { ANSWER_MS, askFrame, runFromFrame } from './target-run.ts';

const P = { cssSelector: 'p', tagName: 'p', outerHTML: '<p>Old</p>', textContent: 'Old' };

let service: TestService;
/** What the frame was told, in order. */
let told: string[];
let markup: string;
/** The session that holds an element around the paragraph. */
let holder: string | null;

beforeEach(() => {
  service = serveForTest();
  [told, markup, holder] = [[], P.outerHTML, null];
  openFile.set({ opening: 1, filePath: 'w/notes.txt' } as OpenFile);
  pageViewer.current = {
    requestFreshContext: async (cssSelector: string) => ({ ...P, cssSelector, outerHTML: markup }),
    async acquireLock() {
      if (holder) throw new AiLockConflictError({ selector: 'main', sessionId: holder } as never);
    },
    applyEdit: (_: string, html: string) => told.push((markup = html)),
    applyRangeEdit: (_: unknown, html: string) => told.push(html),
    applyMultiEdits: (edits: unknown) => told.push(JSON.stringify(edits)),
    finalizeAIEdit: () => told.push('finalize'),
    cancelAIEdit: () => told.push('cancel'),
    releaseLock: () => told.push('release'),
  } as never;
});
afterEach(() => vi.unstubAllGlobals());

test.each([
  ['Here it is: <p>New</p>', ['<p>New</p>', 'finalize']],
  ['Sure\n```html\n<p>New</p>\n```\nEnjoy', ['<p>New</p>', 'finalize']],
  ['I cannot do that.', ['finalize']],
])('the reply %j lands as %j', async (reply, steps) => {
  await Promise.all([aiEditOneElement('Change', P, []), service.answer(reply)]);
  expect(told).toEqual(steps);
});

test.each([
  ['the <b>slow</b> fox', 'the <b>slow</b> fox'],
  ['Sure: <span data-lx-ai-range="">the slow fox</span>', 'the slow fox'],
])('selected words become all that is said in %j', async (reply, words) => {
  const aiTextRange = { hostId: 'a', start: 0, end: 8, text: 'the fox ', html: '' };
  await Promise.all([aiEditOneElement('Change', { ...P, aiTextRange }, []), service.answer(reply)]);
  expect(told).toEqual([words, 'release']);
});

test('formulas in a reply come into the page drawn: as words, they would stay words', async () => {
  const formula = expect.stringMatching(/^(?:<p>)?Area <span [^>]*data-lx-tex="x\^2".*<math.*<\/math>/s);
  const aiTextRange = { hostId: 'a', start: 0, end: 8, text: 'the fox ', html: '' };
  await Promise.all([aiEditOneElement('Add it', P, []), service.answer(String.raw`<p>Area \(x^2\)</p>`)]);
  await Promise.all([
    aiEditOneElement('Add it', { ...P, aiTextRange }, []),
    service.answer(String.raw`Area \(x^2\)`),
  ]);
  expect(told).toEqual([formula, 'finalize', formula, 'release']);
});

test.each([
  ['breaks off', () => aiEditOneElement('Change', P, []), 'cancel'],
  ['is stopped', () => aiEditOneElement('Change', P, []), 'cancel'],
  ['is stopped', () => aiEditScopedElement(P, 'Change'), 'finalize'],
  ['loses its page', () => aiEditOneElement('Change', P, []), 'cancel'],
])('a run that %s after a repaint never leaves the element held', async (how, start, step) => {
  const run = start();
  const reply = await service.asked();
  reply.say('```html\n<p>New</p>\n<p>Hal');
  await expect.poll(() => told).toEqual(['<p>New</p>']);
  if (how === 'breaks off') reply.breakOff();
  else if (how === 'is stopped') sendWindowEvent(STOP_AI_EVENT);
  else openFile.set(null);
  await run;
  expect(told.slice(1)).toEqual([step, 'release']);
});

test.each([
  ['one element', P],
  ['several', { ...P, elements: [P, P] }],
])('a request about %s is about no page that is open once its attachments are there', async (_, context) => {
  setOpenedPage({ filePath: 'w/a.html', text: () => '' });
  const starting = onAIPromptRun('Change', context as never);
  setOpenedPage({ filePath: 'w/b.html', text: () => '' });
  await starting;
  await expect.poll(() => aiRunning.get().status).toContain('“a”');
  expect(aiRunning.get().active).toBe(false);
  setOpenedPage(null);
});

test('what is held goes along with what was asked for here, once, and not with what a page asks for itself', async () => {
  const others = fetch;
  vi.stubGlobal('fetch', async (address: string, options?: RequestInit) => {
    if (!address.includes('/materials')) return others(address, options);
    return Response.json(address.endsWith('/import-url') ? { materialId: 'held' } : []);
  });
  activeWorkspace.set({ id: 'w', slug: 'w' } as WorkspaceSummary);
  onTestFinished(() => {
    dropHeld();
    activeWorkspace.set(null);
  });
  const asked = async () => {
    const { request } = await service.answer('<p>New</p>');
    return [request.messages[0]!.content, getHeldItems().length, attachments.get().ids];
  };
  setOpenedPage({ filePath: 'w/notes.txt', text: () => '' });
  // Nothing over a page shows what is attached to the composer.
  setAttachments({ ids: ['m1'], wsSlug: 'w' });
  holdLinks(['https://a.example']);
  const press = vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(false);
  runFromFrame('Rewrite everything', P);
  press.mockReturnValue(true);
  runFromFrame('Write out the attached file', P);
  press.mockReturnValue(false);
  expect(await asked()).toEqual(['Write out the attached file', 1, ['m1']]);
  await expect.poll(() => aiRunning.get().active).toBe(false);
  askFrame(' Shorter', thisOpening());
  runFromFrame('Shorter', P);
  expect(await asked()).toEqual([' Shorter', 0, ['m1']]);
  await expect.poll(() => told.filter((step) => step === 'finalize')).toHaveLength(2);
  // What has waited in line takes nothing of the next request along.
  await expect.poll(() => aiRunning.get().active).toBe(false);
  holdLinks(['https://b.example']);
  void runWaitingPrompt('Longer', P, ['held']);
  expect(await asked()).toEqual(['Longer', 1, ['m1']]);
  await expect.poll(() => told.filter((step) => step === 'finalize')).toHaveLength(3);
  setAttachments({ ids: [], wsSlug: null });
  setOpenedPage(null);
});

test.each([
  'another run is at work',
  'it is stopped',
  'nothing is left to ask for',
  'the part has gone',
  'another page is there',
])('a request about a part goes back to where it was typed when %s', async (how) => {
  setOpenedPage({ filePath: 'w/notes.txt', text: () => '' });
  onTestFinished(() => {
    clearStatus();
    setOpenedPage(null);
  });
  const giveBack = vi.fn();
  if (how === 'another run is at work') aiRunning.set({ active: true, status: 'Writing' });
  const isUnanswered = how === 'the part has gone' || how === 'another page is there';
  if (isUnanswered) vi.useFakeTimers();
  askFrame('Shorter, and in French', thisOpening(), giveBack);
  if (how === 'another page is there') {
    setOpenedPage({ filePath: 'w/other.txt', text: () => '' });
    runFromFrame('Draw me', { ...P, tagName: 'body' });
  }
  if (isUnanswered) {
    vi.advanceTimersByTime(ANSWER_MS);
    vi.useRealTimers();
  } else runFromFrame('Shorter, and in French', P);
  if (how === 'it is stopped' || how === 'nothing is left to ask for') {
    const reply = await service.asked();
    expect(giveBack).not.toHaveBeenCalled();
    if (how === 'it is stopped') sendWindowEvent(STOP_AI_EVENT);
    else reply.send({ type: 'error', message: 'Your monthly limit is used up' });
  }
  await expect.poll(() => giveBack.mock.calls).toHaveLength(1);
});

test('a request that was given back does not run when the page says late what it was about', async () => {
  setOpenedPage({ filePath: 'w/notes.txt', text: () => '' });
  onTestFinished(() => setOpenedPage(null));
  const giveBack = vi.fn();
  vi.useFakeTimers();
  askFrame('Shorter', thisOpening(), giveBack);
  vi.advanceTimersByTime(ANSWER_MS);
  vi.useRealTimers();
  expect(giveBack).toHaveBeenCalledOnce();
  // The person sends it once more, and the page answers both.
  askFrame('Shorter', thisOpening());
  runFromFrame('Shorter', P);
  runFromFrame('Shorter', P);
  await service.answer('<p>New</p>');
  await expect.poll(() => aiRunning.get().active).toBe(false);
  expect(told).toEqual(['<p>New</p>', 'finalize']);
});

test.each(
  ['<p>Old and mine</p>', '<p><b>Old</b></p>', '<p style="color: red">Old</p>'].flatMap((mine) => [
    {
      mine,
      of: 'one element',
      start: () => aiEditOneElement('Change', P, []),
      text: '<p>New</p>',
      steps: ['finalize'],
    },
    {
      mine,
      of: 'several',
      start: () => aiEditSeveralElements('Change', ['p'], []),
      text: '[{"selector":"p","newHtml":"New"}]',
      steps: [],
    },
  ]),
)('an edit of $of does not replace what was written or formatted meanwhile: $mine', async (edit) => {
  const { mine, start, text, steps } = edit;
  const run = start();
  const reply = await service.asked();
  markup = mine;
  reply.say(text);
  reply.send({ type: 'end' });
  await run;
  expect(told).toEqual(steps);
  expect(aiRunning.get().retry).toBeDefined();
});

test.each([
  [
    'See [1]\n```json\n[{"selector":"p","newHtml":"[a]"},{"selector":1,"newHtml":""},null]\n```',
    ['[{"cssSelector":"p","newHtml":"[a]"}]', 'finalize'],
  ],
  ['[{"selector":]', []],
  ['Nothing to change', []],
])('of the list %j, %j reaches the frame', async (reply, steps) => {
  await Promise.all([aiEditSeveralElements('Change', ['p', 'h1'], []), service.answer(reply)]);
  expect(told).toEqual(steps);
});

test.each(['before', 'after'])(
  'an edit starts when the run around its element ends, %s it was put in line',
  async (when) => {
    holder = 'other';
    await aiEditOneElement('Second', P, []);
    expect(aiLockConflict.get()?.pendingPrompt).toBe('Second');
    if (when === 'after') queueRefusedEdit(runWaitingPrompt);
    onAILockReleased('h1', 'a third', runWaitingPrompt);
    expect(aiEditQueue.get()).toHaveLength(when === 'after' ? 1 : 0);
    holder = null;
    onAILockReleased('main', 'other', runWaitingPrompt);
    queueRefusedEdit(runWaitingPrompt);
    expect((await service.answer('<p>New</p>')).request.messages[0]?.content).toBe('Second');
    await expect.poll(() => told).toContain('finalize');
  },
);

test.each([
  ['stands behind another run when the page is left', () => leaveWaitingEdits('w/notes.txt'), 1],
  ['stands behind another run when all is stopped', forgetWaitingEdits, 0],
  ['runs when all is stopped', () => sendWindowEvent(STOP_AI_EVENT), 0],
])('a request from a card that %s is in its card again', async (how, leave, toasts) => {
  setOpenedPage({ filePath: 'w/notes.txt', text: () => '' });
  const name = requestName('w/notes.txt', 'p');
  onTestFinished(() => {
    setOpenedPage(null);
    keepUnsentText(name, '');
  });
  const told = () => currentNotices().toasts.filter(({ message }) => message.includes('hadn’t begun')).length;
  holder = how.startsWith('stands') ? 'other' : null;
  keepUnsentText(name, 'Shorter, and in French');
  await onAIPromptRun('Shorter, and in French', P);
  // The card is closed.
  keepUnsentText(name, '');
  if (holder) {
    await expect.poll(() => aiLockConflict.get()?.pendingPrompt).toBe('Shorter, and in French');
    queueRefusedEdit(runWaitingPrompt);
  } else await service.asked();
  expect(unsentText(name)).toBe('');
  keepUnsentText(name, 'And bold');
  leave();
  await expect.poll(() => unsentText(name)).toBe('Shorter, and in French And bold');
  expect([aiEditQueue.get(), told()]).toEqual([[], toasts]);
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

test.each([
  ['<span data-lx-ai-range>a <b>b</b><script>c()</script><!-- d --></span>', 'a <b>b</b>'],
  ['<p>a</p> <p><i>b</i></p>', 'a <i>b</i>'],
  ['<br>', '<br>'],
  ['<!-- a -->', null],
])('selected words are replaced by what is inline in %j', (reply, inline) => {
  expect(readRangeReply(reply)).toBe(inline);
});

test.each([
  ['', 'Shorter'],
  ['And bold', 'Shorter And bold'],
])(
  'whoever reloads the window while an element is changed is asked first, and finds the request in its card, before %j',
  async (begun, all) => {
    setOpenedPage({ filePath: 'w/notes.txt', text: () => '' });
    const name = requestName('w/notes.txt', 'p');
    onTestFinished(() => {
      setOpenedPage(null);
      keepUnsentText(name, '');
    });
    const mayLeave = () => [
      window.dispatchEvent(new Event('beforeunload', { cancelable: true })),
      sendWindowEvent(BEFORE_SOFT_RELOAD_EVENT),
    ];
    const run = aiEditOneElement('Shorter', P, []);
    const reply = await service.asked();
    keepUnsentText(name, begun);
    // Whoever stays has in the card only what they have begun.
    expect([mayLeave(), unsentText(name)]).toEqual([[false, false], begun]);
    window.dispatchEvent(new Event('pagehide'));
    expect(unsentText(name)).toBe(all);
    keepUnsentText(name, begun);
    reply.send({ type: 'chunk', text: '<p>New</p>' }, { type: 'end' });
    await run;
    window.dispatchEvent(new Event('pagehide'));
    expect([unsentText(name), mayLeave()]).toEqual([begun, [true, true]]);
  },
);

test.each([
  ['```xml\n<p>a</p>\n```', '<p>a</p>'],
  ['Here it is:\n```\n<p>a</p>\n```\nEnjoy', '<p>a</p>'],
  ['```\nslow fox\n```', 'slow fox'],
  ['I made the <p> shorter:\n```\n<p>a</p>\n```', '<p>a</p>'],
  ['<pre>\n```\na\n```\n</pre>', '<pre>\n```\na\n```\n</pre>'],
  ['```css\na {}\n```\n<p>a</p>', '```css\na {}\n```\n<p>a</p>'],
])('the finished reply %j is %j', (reply, html) => {
  expect(unfence(reply, false)).toBe(html);
});

test('a remark below a new element is no part of it', () => {
  expect(withoutRemark('<p>a</p>\nEnjoy!')).toBe('<p>a</p>');
  expect(withoutRemark('<ul>\n<li>a</li>\n</ul>')).toBe('<ul>\n<li>a</li>\n</ul>');
});
