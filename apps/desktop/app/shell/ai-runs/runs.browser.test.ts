/*
 * Drives the shell's AI runs in a browser against a test service that keeps the files in a map,
 * and checks what is stored, shown and offered afterwards. A typical test starts a run without
 * awaiting it, takes the request with `service.asked()`, changes files or names while the reply is
 * still open, then sends the rest and awaits the run. `service.answer()` waits for the request and
 * replies in one go. The stores for status, watched page, failed run and conversation outlive a
 * single test, so the hooks and `onTestFinished` put back what a test has set.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { keepUnsentText, unsentText } from '../../core/form/unsent-text.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { closeOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { session } from '../../core/session/session.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { PAGE_CLIENT_ERROR_EVENT, PAGE_SCRIPT_ERROR_EVENT } from '../../editor/reports/answer-reports.ts';
import { barField } from '../../generation/change-bar/sending.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { aiFolderOverlay } from '../creating/create-panel.ts';
import { createFlow, setFlow } from '../creating/flow/flow-state.ts';
import { watchedRun } from '../creating/stream/watched-run.ts';
import { tellOfPathMove } from '../files/path-moves.ts';
import { onExternalChange } from '../open-page/changes/workspace-events.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { discardFailedRun, rerunFailedRun } from './after-failed-run.ts';
import { claimPlace, unfinishedBuilds, withBanner } from './build-place.ts';
import { endClaim } from './claimed-place.ts';
import { aiCreateInFolder, SAVE_EVERY_MS } from './create-in-folder.ts';
import { dismissFailedRun, failedAiContext } from './failed-run.ts';
import { followFolderGeneration } from './folder-follow.ts';
import { fixPageErrorsWithAi } from './page-errors/fix-with-ai.ts';
import { runManualScriptFix } from './page-errors/manual-fix.ts';
import {
  dismissPageErrors,
  installPageErrors,
  PILL_AFTER_MS,
  pageErrorReport,
} from './page-errors/reported-errors.ts';
import { followPagesInTheMaking } from './pages-in-the-making.ts';
import {
  aiRunning,
  clearStatus,
  fileEditGen,
  folderEditGen,
  lastAiEditRequest,
  statusBeside,
} from './run-status.ts';
import { hearNotices, serveForTest, type TestService } from './test-service.ts';
import { aiWorkOnFile } from './work-on-file.ts';
import { aiWorkOnFolder } from './work-on-folder.ts';

const page = (body: string) => `<!doctype html>\n<html><head></head><body>\n${body}\n</body></html>`;
/**
 * One change in the form that a patch reply has. `block('Plan', 'Programme')` gives five lines:
 * the opening mark, Plan, the middle mark, Programme and the closing mark.
 */
const block = (search: string, replace: string) => [OPEN, search, MID, replace, CLOSE].join('\n');
const PLAN = 'w/fair/index.html';
/**
 * "Plan" and "Rain" each stand in it exactly once, so a block that looks for one of them fits a
 * single place. "Snow" doesn't occur, which makes it the word for a change that can't fit.
 */
const OLD = page('<h1>Plan</h1>\n<p>Rain</p>');

let service: TestService;
/**
 * Looks into the map anew at each call, so it tells what is stored at that moment, and `undefined`
 * once the file has been moved or deleted.
 */
const stored = (path = PLAN) => service.files.get(path);

beforeEach(() => {
  // Each test gets a new service, whose only file at first is the plan. Whatever else is in the
  // map at the end has been put there by the test or its run.
  service = serveForTest({ [PLAN]: OLD });
  // Somebody has to be signed in: `offerAgain` calls `dropped` only while the session has a user,
  // so without one the words of a failed request would not come back.
  session.set({ user: { id: 'ada' } as never, authChecked: true });
  failedAiContext.set(null);
});
afterEach(async () => {
  // Real timers come back first, so that closing the page can't hang on a clock that nobody moves.
  // The globals are restored last, because closing may still call the `fetch` that the test has
  // set.
  vi.useRealTimers();
  await closeOpenFile({ discard: true });
  vi.unstubAllGlobals();
});

describe('an edit of a file', () => {
  // Both changes must survive when they touch different words: Rain has become Sun, the block for
  // Plan still fits, and the result has Programme and Sun. Where somebody has turned Plan into
  // Idea, the block finds nothing to replace, so the file stays as that person left it and the run
  // counts as failed.
  test.each([
    ['elsewhere', 'Rain', 'Sun', page('<h1>Programme</h1>\n<p>Sun</p>'), false],
    ['in the same words', 'Plan', 'Idea', page('<h1>Idea</h1>\n<p>Rain</p>'), true],
  ])('keeps what somebody writes meanwhile %s', async (_, from, to, result, fails) => {
    const run = aiWorkOnFile(PLAN, 'Rename it');
    const reply = await service.asked();
    // This has to happen between the request and the reply. The request was made from the old
    // text, and the block is only sent once the stored text is a different one.
    service.files.set(PLAN, OLD.replace(from, to));
    reply.say(block('Plan', 'Programme'));
    reply.send({ type: 'end' });
    await run;
    expect(stored()).toBe(result);
    // Of these two ends only the failed one offers a retry, so its presence tells them apart.
    expect(Boolean(aiRunning.get().retry)).toBe(fails);
  });

  test.each(['stop', 'break'])('writes nothing after a %s, and gives the page back', async (how) => {
    returnedRequest.set(null);
    // The prompt that is sent and the words that were typed differ on purpose. What is given back
    // further down must be the typed words, without the addition.
    const run = aiWorkOnFile(PLAN, 'Rename it, in English', undefined, { typed: 'Rename it' });
    const reply = await service.asked();
    reply.say(block('Plan', 'Programme'));
    // Waits until the change can be seen in the watched page. Only then does the stop or the break
    // prove that something already shown is taken back without having reached the file.
    await expect.poll(() => fileEditGen.get()?.html).toContain('Programme');
    if (how === 'stop') sendWindowEvent(STOP_AI_EVENT);
    else reply.breakOff();
    expect(await run).toMatchObject({ outcome: how === 'stop' ? 'stopped' : 'failed', openPath: null });
    expect([stored(), fileEditGen.get(), aiRunning.get().active]).toEqual([OLD, null, false]);
    // After a stop the words are back at once. After a break they are held as long as a retry is
    // offered, so there the offer itself is what is checked.
    const words = how === 'stop' ? returnedRequest.get()?.prompt : aiRunning.get().retry && 'Rename it';
    expect(words).toBe('Rename it');
    // Whoever doesn't want to try again has the words back.
    clearStatus();
    // Clearing the status without taking the retry is how a failure is put away. `offerAgain`
    // looks a microtask later whether a way was taken, so the words can't be expected in the same
    // step.
    await expect.poll(() => returnedRequest.get()?.prompt).toBe('Rename it');
  });

  test('follows the page when somebody renames its folder meanwhile', async () => {
    const run = aiWorkOnFile(PLAN, 'Rename it');
    const reply = await service.asked();
    const moved = 'w/market/index.html';
    // The file moves in the map before the window hears of it, as with a rename made elsewhere. A
    // run that still wrote to the old path would create the plan there again, which the
    // `undefined` in the expectation rules out.
    service.files.set(moved, stored()!);
    service.files.delete(PLAN);
    onExternalChange({ type: 'rename', filePath: 'w/fair', newPath: 'w/market' });
    reply.send({ type: 'chunk', text: block('Plan', 'Programme') }, { type: 'end' });
    await run;
    expect([stored(), stored(moved), fileEditGen.get()]).toEqual([
      undefined,
      OLD.replace('Plan', 'Programme'),
      null,
    ]);
  });

  // The edit is the same both times and only the open page differs. With the plan open there is a
  // notice whose action leads to its earlier versions; with another page open there must be none.
  test.each([PLAN, 'w/other.html'])(
    'with %s open offers the page of before there, and only there',
    async (open) => {
      service.files.set('w/other.html', OLD);
      await handleOpenFilePath(open);
      // Notices and overlays belong to the window and not to the service, so a new service in the
      // next test would not remove them.
      onTestFinished(() => {
        closeOverlay('versionHistory');
        for (const { id } of currentNotices().toasts) dismissToast(id);
      });
      const run = aiWorkOnFile(PLAN, 'Rename it');
      await service.answer(block('Plan', 'Programme'));
      await run;
      const offer = currentNotices().toasts.find(({ message }) => message.includes('earlier versions'));
      expect(offer !== undefined).toBe(open === PLAN);
      offer?.action?.onClick();
      if (offer)
        await expect.poll(() => openOverlays.get().get('versionHistory')).toMatchObject({ filePath: PLAN });
    },
  );

  test('outlives no reload: whoever begins one is asked first, and finds the request in the bar', async () => {
    const run = aiWorkOnFile(PLAN, 'Rename it, in English', undefined, { typed: 'Rename it' });
    await service.asked();
    // `dispatchEvent` answers false when a listener has called `preventDefault`, which is how a
    // page makes the browser ask before leaving. So false means that the person is asked, and true
    // that they may go.
    const mayLeave = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
    expect([mayLeave(), unsentText(barField(PLAN))]).toEqual([false, '']);
    window.dispatchEvent(new Event('pagehide'));
    expect(unsentText(barField(PLAN))).toBe('Rename it');
    // Emptied by hand, so that the second `pagehide` can show that a run which has ended no longer
    // puts its words into the bar.
    keepUnsentText(barField(PLAN), '');
    sendWindowEvent(STOP_AI_EVENT);
    await run;
    window.dispatchEvent(new Event('pagehide'));
    expect([mayLeave(), unsentText(barField(PLAN))]).toEqual([true, '']);
  });

  // The first run answers its caller with a failure, and nobody awaits the retry. `doneLater` is
  // then the only way for the caller to hear of the success, once and with the path of the page.
  test('that is done at another try is told to whoever has asked for it', async () => {
    const doneLater = vi.fn();
    const run = aiWorkOnFile(PLAN, 'Rename it', undefined, { doneLater });
    (await service.asked()).breakOff();
    await run;
    expect(doneLater).not.toHaveBeenCalled();
    aiRunning.get().retry?.();
    await service.answer(block('Plan', 'Programme'));
    await expect.poll(() => doneLater.mock.calls).toEqual([[PLAN]]);
  });

  // The page moves twice: before the retry, which must then ask for it at the new place, and after
  // the second failure, when no run is at work and the offer itself has to follow. For the second
  // move only the news is sent, since just the path of the returned request is checked.
  test('that has failed is tried again, and its request given back, where the page is by then', async () => {
    onTestFinished(() => returnedRequest.set(null));
    const run = aiWorkOnFile(PLAN, 'Rename it', undefined, { typed: 'Rename it' });
    (await service.asked()).breakOff();
    await run;
    const moved = 'w/market/index.html';
    service.files.set(moved, stored()!);
    service.files.delete(PLAN);
    tellOfPathMove('w/fair', 'w/market');
    aiRunning.get().retry?.();
    (await service.asked()).breakOff();
    // `retry` gives nothing to await, so the end of the second attempt is read from the status.
    await expect.poll(() => aiRunning.get().active).toBe(false);
    tellOfPathMove('w/market', 'w/yard');
    clearStatus();
    await expect.poll(() => returnedRequest.get()?.pagePath).toBe('w/yard/index.html');
  });

  // A request that is too long would fail again if it were sent unchanged. The way on is therefore
  // the panel for the page's folder, filled with the same words, so that they can be shortened.
  test('that needs other words opens the request again', async () => {
    lastAiEditRequest.set({ path: PLAN, prompt: 'All of it' });
    const run = aiWorkOnFile(PLAN, 'All of it');
    (await service.asked()).send({ type: 'error', message: 'context length exceeded' });
    await run;
    aiRunning.get().editRequest?.();
    expect(aiFolderOverlay.get()).toMatchObject({ folderPath: 'w/fair', initialPrompt: 'All of it' });
  });
});

test('what goes on beside a build never says that nothing is at work', () => {
  // `tell` remembers the status object that it has set itself. The second call may replace the
  // first because the store still holds that very object.
  const tell = statusBeside();
  const status = () => aiRunning.get().status;
  tell(true, 'Thinking');
  tell(true, 'Still thinking');
  expect(status()).toBe('Still thinking');
  tell(false, '');
  // This is now an active status that isn't `tell`'s own, so both calls below return without
  // touching it. The timer left by the empty status does no harm either: it clears only if the
  // store still holds the object it was started for.
  aiRunning.set({ active: true, status: 'Writing “Plan”' });
  tell(true, 'Thinking');
  tell(false, 'Done', 'done');
  expect([status(), aiRunning.get().active]).toEqual(['Writing “Plan”', true]);
  clearStatus();
});

describe('an edit of a folder', () => {
  // The answer is taken whole or not at all. new.html could have been added, but the block for
  // index.html looks for Snow, which isn't there, so neither file may change.
  test('writes none of its files when one change does not fit', async () => {
    const run = aiWorkOnFolder('w/fair', 'More');
    await service.answer(`=== FILE: new.html ===\n${OLD}\n=== FILE: index.html ===\n${block('Snow', 'Sun')}`);
    await run;
    expect([...service.files]).toEqual([[PLAN, OLD]]);
    expect(folderEditGen.get()?.status).toBe('error');
  });

  test('of which one file could not be written writes only that one on another try', async () => {
    const run = aiWorkOnFolder('w/fair', 'More');
    const reply = await service.asked();
    const write = vi
      .spyOn(window.veskarune, 'writeFile')
      .mockResolvedValueOnce({ success: false, status: 500 });
    reply.say(`=== FILE: new.html ===\n${OLD}\n=== FILE: index.html ===\n${block('Rain', 'Sun')}`);
    reply.send({ type: 'end' });
    expect(await run).toMatchObject({ outcome: 'failed' });
    expect([write.mock.calls.length, stored(), stored('w/fair/new.html')]).toEqual([1, OLD, OLD]);
    // Nobody answers a second request here, so the retry has to finish with the change it already
    // has. If it asked the service anew, the poll below would run out of time.
    aiRunning.get().retry!();
    await expect.poll(() => stored()).toContain('Sun');
    await expect.poll(() => aiRunning.get().active).toBe(false);
    expect([...service.files.keys()].sort()).toEqual([PLAN, 'w/fair/new.html']);
  });

  // Rain has become Fog, so the block for it no longer fits and that page needs a new answer. The
  // second request carries only index.html with its present words. The reply brings new.html once
  // more all the same, and the list of files at the end shows that no second copy is made.
  test('asks anew for a page whose words somebody has changed, and for nothing else', async () => {
    const run = aiWorkOnFolder('w/fair', 'More');
    const reply = await service.asked();
    service.files.set(PLAN, OLD.replace('Rain', 'Fog'));
    reply.say(`=== FILE: new.html ===\n${OLD}\n=== FILE: index.html ===\n${block('Rain', 'Sun')}`);
    reply.send({ type: 'end' });
    const end = await run;
    expect([end.outcome, stored()]).toEqual(['failed', OLD.replace('Rain', 'Fog')]);
    const again = end.again!();
    const { request } = await service.answer(
      `=== FILE: new.html ===\n${OLD}\n=== FILE: index.html ===\n${block('Fog', 'Sun')}`,
    );
    expect(request.context.pages).toEqual([{ name: 'index.html', html: OLD.replace('Rain', 'Fog') }]);
    expect(await again).toMatchObject({ outcome: 'done' });
    expect(stored()).toContain('Sun');
    expect([...service.files.keys()].sort()).toEqual([PLAN, 'w/fair/new.html']);
  });

  test('follows the folder when somebody renames it meanwhile', async () => {
    const run = aiWorkOnFolder('w/fair', 'More');
    const reply = await service.asked();
    service.files.set('w/market/index.html', stored()!);
    service.files.delete(PLAN);
    // The run learns of the move between request and reply. Both the changed page and the new one
    // have to land in the new folder, and nothing may be left under the old name.
    tellOfPathMove('w/fair', 'w/market');
    reply.say(`=== FILE: new.html ===\n${OLD}\n=== FILE: index.html ===\n${block('Rain', 'Sun')}`);
    reply.send({ type: 'end' });
    await run;
    expect(stored('w/market/index.html')).toContain('Sun');
    expect([...service.files.keys()].sort()).toEqual(['w/market/index.html', 'w/market/new.html']);
  });

  // Here the move comes after the failure, when no run is at work. `again` must therefore look up
  // the folder's present name when it is called, and not use the one that it was made with.
  test('that has failed is tried again in the folder as it is called by then', async () => {
    const run = aiWorkOnFolder('w/fair', 'More');
    (await service.asked()).breakOff();
    const { again } = await run;
    service.files.set('w/market/index.html', stored()!);
    service.files.delete(PLAN);
    tellOfPathMove('w/fair', 'w/market');
    const next = again!();
    await service.answer(block('Rain', 'Sun'));
    expect(await next).toMatchObject({ outcome: 'done' });
    expect(stored('w/market/index.html')).toContain('Sun');
  });

  // The wished name is taken, so the new page gets another one and the old page stays untouched. A
  // map keeps the order of insertion, which makes the second key the path of the new page.
  test('adds a page beside one that has its name', async () => {
    const told = hearNotices();
    const run = aiWorkOnFolder('w/fair', 'More', { editMode: 'insert-page', newFileName: 'index.html' });
    await service.answer(page('<p>New</p>'));
    const { outcome, openPath } = await run;
    expect([...service.files.values()]).toEqual([OLD, page('<p>New</p>')]);
    expect([outcome, openPath]).toEqual(['done', [...service.files.keys()][1]]);
    // Whoever has turned to something else meanwhile hears of it.
    expect(told).toHaveLength(1);
  });

  test('makes no second place for the answers to a quiz that has got its own with its file', async () => {
    const quiz = (key: string) => page(`<form data-lx-quiz="Boats" data-key="${key}"></form>`);
    // The `fetch` of the test service is kept before it is replaced, so that the replacement can
    // pass on whatever it doesn't answer itself.
    const serve = window.fetch;
    const wired: string[] = [];
    vi.stubGlobal('fetch', async (address: string, options: RequestInit = {}) => {
      if (address.endsWith('/capture-pages/wire')) {
        const { html } = await new Response(options.body).json();
        wired.push(html);
        return Response.json({ html, wired: 0 });
      }
      const answer = await serve(address, options);
      // The service gives a copied quiz a key of its own.
      if (address.endsWith('/files')) service.files.set('w/fair/new.html', quiz('own'));
      return answer;
    });
    const run = aiWorkOnFolder('w/fair', 'A quiz like the other one');
    await service.answer(`=== FILE: new.html ===\n${quiz('copied')}`);
    await run;
    // One call for the quiz, with the key from the stored file. Had the run sent the text of the
    // reply, the list would hold the copied key instead, and the answers would get a second place.
    expect([wired, stored('w/fair/new.html')]).toEqual([[quiz('own')], quiz('own')]);
  });

  // Only somebody who has no page open and nothing typed in the focused field is taken to the
  // finished page. Either of the two is enough to leave the person where they are.
  test.each([
    [null, '', true],
    [null, 'A question to Vyr', false],
    ['w/other.html', '', false],
  ])('with %s open and %j in a field, opens the page that it lands on: %s', async (open, typed, lands) => {
    const field = document.body.appendChild(document.createElement('textarea'));
    onTestFinished(() => field.remove());
    field.value = typed;
    field.focus();
    service.files.set('w/other.html', OLD);
    if (open) await handleOpenFilePath(open);
    service.marker = { status: 'generating', resolvedFilePath: PLAN };
    // Just the two timer functions are replaced, so that the wait between two looks can be skipped
    // while everything else in the browser goes on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    folderEditGen.set({ folderPath: 'w/fair', status: 'generating' });
    followFolderGeneration();
    const read = vi.spyOn(window, 'fetch');
    const looks = () => read.mock.calls.filter(([route]) => String(route).includes('/marker')).length;
    // Waiting moves the clock on. A second look begins only when the first has led nowhere.
    await vi.waitUntil(() => openFile.get()?.filePath === PLAN || looks() > 1);
    expect(openFile.get()?.filePath ?? null).toBe(lands ? PLAN : open);
  });
});

describe('a build', () => {
  // Clearing `unfinishedBuilds` stands for the reload, which loses what is in memory. The same
  // request in the same folder then finds its page again. As soon as the service lists a run for
  // that page, the page is taken, and the third claim must get a different one.
  test('that a reload has cut off is begun again in the page that it has made, unless the service has heard of it', async () => {
    const others = fetch;
    let runs: { filePath: string }[] = [];
    vi.stubGlobal('fetch', (address: string, options?: RequestInit) =>
      address.includes('/ai/gen/runs') ? Response.json({ runs }) : others(address, options),
    );
    onTestFinished(endClaim);
    const first = await claimPlace('w/new', 'A letter');
    unfinishedBuilds.clear();
    expect(await claimPlace('w/new', 'A letter')).toEqual(first);
    unfinishedBuilds.clear();
    runs = [{ filePath: first!.filePath }];
    expect((await claimPlace('w/new', 'A letter'))!.filePath).not.toBe(first!.filePath);
  });

  const LETTER = 'w/fair/A letter.html';

  // Leaves a stopped build with the word Dear in its page, for the tests that go on with it or
  // discard it. In `w` the build makes a folder of its own and its page is index.html; in `w/fair`
  // it only adds `A letter.html`. Waiting for Dear before the stop makes sure that something has
  // been written.
  async function stopHalfWay(folder: string): Promise<void> {
    const run = aiCreateInFolder(folder, 'A letter');
    (await service.asked()).say('=== FILE: index.html ===\n<!doctype html><html><body><p>Dear');
    await expect.poll(() => fileEditGen.get()?.html).toContain('Dear');
    sendWindowEvent(STOP_AI_EVENT);
    expect(await run).toMatchObject({
      outcome: 'stopped',
      openPath: failedAiContext.get()!.folderPath + (folder === 'w' ? '/index.html' : '/A letter.html'),
    });
  }

  // The `retry` event makes everything before it void, so "First try" may not appear. The words
  // before the first file mark are dropped as well. The reply calls its page index.html, a name
  // that the plan already has in this folder, so the page must land under the name of the letter
  // and leave the plan alone.
  test('that starts over is written from here when the service does not, and takes no page that was there', async () => {
    const run = aiCreateInFolder('w/fair', 'A letter');
    const reply = await service.asked();
    reply.say('<html><body>First try');
    reply.send({ type: 'retry' });
    reply.say(`Sure!\n=== FILE: index.html ===\n${page('<p>Dear</p>')}\n=== FILE: a.css ===\np{}`);
    reply.send({ type: 'end' });
    expect(await run).toEqual({ outcome: 'done', openPath: LETTER });
    expect(Object.fromEntries(service.files)).toEqual({
      [PLAN]: OLD,
      // The page tells what was asked for.
      [LETTER]: expect.stringMatching(/<!-- .*"A letter".* -->[\s\S]*<p>Dear<\/p>/),
      'w/fair/a.css': 'p{}',
    });
    expect(openFile.get()?.content).toBe(stored(LETTER));
  });

  // A missing page means that somebody doesn't want it any more. The run ends as stopped with
  // nothing to open and no failure to recover from, although the rest of the reply arrives
  // complete.
  test('whose page somebody throws away meanwhile is over, and doesn’t bring it back', async () => {
    const run = aiCreateInFolder('w/fair', 'A letter');
    const reply = await service.asked();
    reply.say('=== FILE: index.html ===\n<!doctype html><html><body><p>Dear');
    await expect.poll(() => fileEditGen.get()?.html).toContain('Dear');
    service.files.delete(LETTER);
    reply.send({ type: 'chunk', text: ' friends</p></body></html>' }, { type: 'end' });
    expect(await run).toMatchObject({ outcome: 'stopped', openPath: null });
    expect([[...service.files.keys()], failedAiContext.get()]).toEqual([[PLAN], null]);
  });

  test.each([
    ['page', 'w/fair', 'Invitation'],
    ['folder', 'w/show', 'A letter'],
  ])(
    'whose %s has got another name, of which this window hasn’t heard, is written there',
    async (_, folder, name) => {
      const run = aiCreateInFolder('w/fair', 'A letter');
      const reply = await service.asked();
      const [renamed, others] = [`${folder}/${name}.html`, fetch];
      service.files.set(renamed, service.files.get(LETTER)!);
      service.files.delete(LETTER);
      // Only the service knows of the new name here, since the window gets no news of a move. The
      // run has to ask for the present places before it writes. When the folder was renamed, the
      // answer names the folder too, so that a.css follows the page.
      vi.stubGlobal('fetch', (address: string, given: RequestInit) =>
        address.endsWith('/items/places')
          ? Response.json({ places: { [LETTER]: renamed, ...(folder !== 'w/fair' && { 'w/fair': folder }) } })
          : others(address, given),
      );
      reply.say(`=== FILE: index.html ===\n${page('<p>Dear friends</p>')}\n=== FILE: a.css ===\np{}`);
      reply.send({ type: 'end' });
      expect(await run).toEqual({ outcome: 'done', openPath: renamed });
      expect(service.files.has(`${folder}/a.css`)).toBe(true);
      expect(service.files.get(renamed)).toContain('Dear friends');
      expect(service.files.has(LETTER)).toBe(false);
    },
  );

  // The first try fails at the page, and the second goes on while the folder gets another name.
  // Neither may leave a second stylesheet behind: there is a single a.css at the end, and it holds
  // the blue of the later answer.
  test('whose page could not be written brings its other files once, however often it is tried', async () => {
    const run = aiCreateInFolder('w/fair', 'A letter');
    const reply = await service.asked();
    vi.spyOn(window.veskarune, 'writeFile').mockResolvedValueOnce({ success: false, status: 500 });
    const answer = (colour: string) =>
      `=== FILE: index.html ===\n${page('<p>Dear</p>')}\n=== FILE: a.css ===\np{color:${colour}}`;
    reply.say(answer('red'));
    reply.send({ type: 'end' });
    expect(await run).toMatchObject({ outcome: 'failed' });
    const again = rerunFailedRun();
    const second = await service.asked();
    // The entries are copied into an array first, because the loop deletes from the map and adds
    // to it.
    for (const [path, text] of [...service.files]) {
      service.files.delete(path);
      service.files.set(path.replace('w/fair', 'w/market'), text);
    }
    tellOfPathMove('w/fair', 'w/market');
    second.say(answer('blue'));
    second.send({ type: 'end' });
    await again;
    // Already in sorted order, since capital letters come before small ones: A letter.html, a.css,
    // index.html.
    const there = [LETTER, 'w/fair/a.css', PLAN].map((path) => path.replace('w/fair', 'w/market'));
    expect([...service.files.keys()].sort()).toEqual(there);
    expect(stored('w/market/a.css')).toBe('p{color:blue}');
  });

  // Discarding removes what the build has made and nothing else. A folder that it made goes with
  // its page, but stays as soon as somebody has put a page of their own into it.
  test.each([
    ['an old folder', 'w/fair', null, [PLAN]],
    ['a folder of its own', 'w', null, [PLAN]],
    [
      'a folder of its own that has got another page',
      'w',
      'w/A letter/mine.html',
      [PLAN, 'w/A letter/mine.html'],
    ],
  ])('in %s is discarded without what people made', async (_, folder, added, left) => {
    await stopHalfWay(folder);
    if (added) service.files.set(added, OLD);
    await discardFailedRun();
    expect([...service.files.keys()]).toEqual(left);
  });

  // The conversation keeps paths of its own. Both the folder of its run and the page that it would
  // open must follow the move, and the page must be gone from it after discarding, or it would
  // offer something that no longer exists.
  test('is no longer offered by its conversation once it is discarded, and under its name of now until then', async () => {
    await stopHalfWay('w/fair');
    onTestFinished(() => setFlow({ run: null, done: null }));
    setFlow({
      run: { prompt: 'A letter', folder: 'w/fair', kind: 'page' },
      done: { openPath: LETTER, failed: true, failCode: 'cancelled', resumable: true },
    });
    const moved = LETTER.replace('w/fair', 'w/market');
    service.files.set(moved, stored(LETTER)!);
    service.files.delete(LETTER);
    tellOfPathMove('w/fair', 'w/market');
    expect(createFlow.get()).toMatchObject({ run: { folder: 'w/market' }, done: { openPath: moved } });
    await discardFailedRun();
    expect([service.files.has(moved), createFlow.get().done?.openPath]).toEqual([false, null]);
  });

  test('in which somebody has written since is discarded only when the person says so once more', async () => {
    await stopHalfWay('w/fair');
    service.files.set(LETTER, stored(LETTER)!.replace('Dear', 'Dear friends'));
    const discarding = discardFailedRun();
    await expect.poll(() => currentNotices().questions).toHaveLength(1);
    // The question is answered with `null`, which is no consent, so the page with the added words
    // has to stay.
    currentNotices().questions[0]!.answer(null);
    await discarding;
    expect(stored(LETTER)).toContain('friends');
  });

  // The conversation counts as being about this build only when its prompt is the same. Then
  // trying again is left to its own `again`. With a film in the same folder, the failed run starts
  // by itself and the conversation isn't touched.
  test.each([
    ['it', 'A letter', 1],
    ['a film that has failed in its folder since', 'A film', 0],
  ])('is tried again itself while a conversation shows %s', async (_, prompt, times) => {
    await stopHalfWay('w/fair');
    const again = vi.fn();
    onTestFinished(() => {
      setFlow({ run: null, done: null });
      watchedRun.set(null);
    });
    watchedRun.set({ isEdit: false, startedAt: 1, tries: 1, message: null, again, reword() {} });
    setFlow({
      run: { prompt, folder: 'w/fair', kind: 'page' },
      done: { openPath: LETTER, failed: true, failCode: 'cancelled', resumable: true },
    });
    const run = rerunFailedRun();
    // Only the run that starts by itself sends a request. In the other case `again` is a mock, and
    // waiting here for a request would never end.
    if (times === 0) await service.answer(page('<p>Dear all</p>'));
    await run;
    expect(again).toHaveBeenCalledTimes(times);
  });

  // An unchanged page is written over. With "Dear friends" in it the page is no longer as the run
  // left it, so the new text goes into a page beside it and the person's words stay.
  test.each([
    ['in its page', '', LETTER],
    ['in another when she has written in that', ' friends', 'w/fair/another A letter.html'],
  ])('goes on %s', async (_, typed, path) => {
    await stopHalfWay('w/fair');
    service.files.set(LETTER, stored(LETTER)!.replace('Dear', `Dear${typed}`));
    const run = rerunFailedRun();
    await service.answer(page('<p>Dear all</p>'));
    await run;
    expect(stored(path)).toContain('Dear all');
    expect(stored(LETTER)).toContain(`Dear${typed}`);
  });

  test.each([
    ['elsewhere in it', '</head>', '<meta name="author" content="Ada"></head>'],
    ['in its place', '<body>', '<body><p>Mine</p>'],
  ])('keeps what somebody writes in its page meanwhile, %s', async (_, from, to) => {
    const versions = vi.spyOn(window.veskarune, 'writeFile');
    const run = aiCreateInFolder('w/fair', 'A letter');
    const reply = await service.asked();
    service.files.set(LETTER, stored(LETTER)!.replace(from, to));
    reply.say(page('<p>Dear</p>'));
    reply.send({ type: 'end' });
    expect(await run).toEqual({ outcome: 'done', openPath: LETTER });
    expect(stored(LETTER)).toContain('Dear');
    // There are two ways to keep the person's words: they are still in the page, or the last write
    // had `true` as its fourth argument and kept a version. "Mine" is not looked for, so the
    // second case can pass only by way of the version.
    const isVersion = versions.mock.calls.at(-1)?.[3] === true;
    expect(isVersion || stored(LETTER)!.includes('Ada')).toBe(true);
  });

  test('that gets no page leaves the one alone that was kept in its folder before', async () => {
    await stopHalfWay('w/fair');
    // Puts the failure away but keeps the page. The next build fails before it has a page of its
    // own, and discarding that one must not reach for the letter that the earlier build left.
    dismissFailedRun();
    const serve = window.fetch;
    vi.stubGlobal('fetch', (address: string, given: RequestInit) =>
      address.endsWith('/files') ? Promise.resolve(new Response(null, { status: 400 })) : serve(address, given),
    );
    expect(await aiCreateInFolder('w/fair', 'A plan')).toMatchObject({ outcome: 'failed', openPath: null });
    await discardFailedRun();
    expect(stored(LETTER)).toContain('Dear');
  });

  test('that was stopped at its plan begins with a plan again, and one half written goes on', async () => {
    onTestFinished(() => setFlow({ run: null }));
    setFlow({ run: { prompt: 'A site', folder: 'w/fair', kind: 'page' } });
    const first = aiCreateInFolder('w/fair', 'A site');
    await service.asked();
    sendWindowEvent(STOP_AI_EVENT);
    expect(await first).toMatchObject({ outcome: 'stopped' });
    const second = rerunFailedRun();
    const reply = await service.asked();
    // Nothing had been written at the first stop, so the second attempt sends no page and begins
    // with a draft. The third finds the half-written page, sends it along and skips the draft.
    expect(reply.request.context).toMatchObject({ showsDraft: true, pages: [] });
    reply.say('=== FILE: index.html ===\n<!doctype html><html><body><p>Dear');
    await expect.poll(() => aiRunning.get().progress).toBeGreaterThan(4);
    sendWindowEvent(STOP_AI_EVENT);
    await second;
    const third = rerunFailedRun();
    const { context } = (await service.asked()).request;
    expect(context).toMatchObject({ showsDraft: false, pages: [{ html: expect.stringContaining('Dear') }] });
    sendWindowEvent(STOP_AI_EVENT);
    await third;
  });

  test('whose stream was closed before its design was there leaves the person where they are', async () => {
    setFlow({ run: { prompt: 'A letter', folder: 'w/fair', kind: 'page' } });
    const run = aiCreateInFolder('w/fair', 'A letter', 'A letter', { designedAs: 'document' });
    const reply = await service.asked();
    expect(reply.request.context).toMatchObject({ awaitsDesign: true });
    // Without a run in the flow nobody is waiting for the design any more. The person has opened
    // the plan since, so the finished letter is reported through the answer of the run alone and
    // doesn't take the place of the open page.
    setFlow({ run: null });
    await handleOpenFilePath(PLAN);
    reply.say(page('<p>Dear</p>'));
    reply.send({ type: 'end' });
    expect(await run).toEqual({ outcome: 'done', openPath: LETTER });
    expect(openFile.get()?.filePath).toBe(PLAN);
  });

  test('in the folder of a conversation that waits for it no more has its card there', async () => {
    const sent: string[] = [];
    const serve = window.fetch;
    vi.stubGlobal('fetch', (address: string, given: RequestInit) => {
      sent.push(address);
      return serve(address, given);
    });
    const run = aiCreateInFolder('w/.chat/ada/t1/Letter', 'A letter');
    await service.answer(page('<p>Dear</p>'));
    await run;
    await expect.poll(() => sent.some((address) => address.includes('/t1/page-artifacts'))).toBe(true);
  });

  // A broken line isn't a failure as long as the service goes on. The page must hold what the
  // service has stored, and not the half sentence that had arrived here.
  test.each([
    ['', 0],
    [', also when the computer finds its line a while later', 4],
  ])('whose line breaks is left to the service, which finishes it%s', async (_, failures) => {
    const run = aiCreateInFolder('w/fair', 'A letter');
    const reply = await service.asked();
    service.files.set(LETTER, OLD);
    service.marker = { status: 'done' };
    const serve = window.fetch;
    let left = failures;
    vi.stubGlobal('fetch', async (address: string, given: RequestInit = {}) => {
      // Counts down at each look for the marker: with 4, four looks fail and the fifth gets
      // through; with 0 none fails. A `TypeError` is what `fetch` rejects with when there is no
      // connection.
      if (address.includes('/ai/gen/marker') && left-- > 0) throw new TypeError('Failed to fetch');
      return serve(address, given);
    });
    reply.say('<html><body><p>Dear');
    reply.breakOff();
    expect([await run, stored(LETTER)]).toEqual([{ outcome: 'done', openPath: LETTER }, OLD]);
  });

  // The run changes from reading the stream to watching the marker. While that still says
  // `generating`, the designs must stay on show although the page has been opened; only `done`
  // takes them away.
  test('whose line breaks while its design is chosen goes on showing the designs', async () => {
    onTestFinished(() => setFlow({ run: null, kitSearch: null }));
    setFlow({ run: { prompt: 'A letter', folder: 'w/fair', kind: 'page' } });
    const run = aiCreateInFolder('w/fair', 'A letter', 'A letter', { designedAs: 'document' });
    const reply = await service.asked();
    // The service of this test has none.
    await expect.poll(() => createFlow.get().kitSearch, { timeout: 10_000 }).toBeNull();
    setFlow({ kitSearch: { samples: [], title: 'A letter' } });
    service.marker = { status: 'generating' };
    reply.breakOff();
    await expect.poll(() => openFile.get()?.filePath).toBe(LETTER);
    expect(createFlow.get().kitSearch).not.toBeNull();
    service.files.set(LETTER, OLD);
    service.marker = { status: 'done' };
    expect(await run).toEqual({ outcome: 'done', openPath: LETTER });
    expect(createFlow.get().kitSearch).toBeNull();
  });

  // The looks for a marker fail too, so there is no sign that anyone is writing the page. The run
  // has to give up by itself; if it waited for the line to return, the test would run out of time.
  test('that the service has never heard of fails soon, also without a line', async () => {
    const serve = window.fetch;
    vi.stubGlobal('fetch', async (address: string, given: RequestInit = {}) => {
      if (address.includes('/ai/')) throw new TypeError('Failed to fetch');
      return serve(address, given);
    });
    expect(await aiCreateInFolder('w/fair', 'A letter')).toMatchObject({ outcome: 'failed' });
  });

  test.each([
    ['page', LETTER, 'w/fair/To Ben.html'],
    ['folder', 'w/fair', 'w/market'],
  ])('whose %s gets another name after it was stopped goes on there', async (_, from, to) => {
    await stopHalfWay('w/fair');
    // One replacement serves both cases. With the page's path only the letter changes its name;
    // with the folder's path the plan moves as well. The expected names are made in the same way.
    const files = [...service.files].map(([path, text]) => [path.replace(from, to), text] as const);
    service.files.clear();
    for (const [path, text] of files) service.files.set(path, text);
    tellOfPathMove(from, to);
    const run = rerunFailedRun();
    await service.answer(page('<p>Dear all</p>'));
    await run;
    const [plan, letter] = [PLAN, LETTER].map((path) => path.replace(from, to));
    expect([...service.files.keys()].sort()).toEqual([letter, plan].sort());
    expect(stored(letter)).toContain('Dear all');
  });

  test('that is finished before its page could be read stays as the service has written it', async () => {
    // Taken out before the spy is set, so that the delayed reading can still call the real one.
    // Until `read` resolves, no reading of a file ends.
    const { readFile } = window.veskarune;
    const read = Promise.withResolvers<void>();
    vi.spyOn(window.veskarune, 'readFile').mockImplementation((path) =>
      read.promise.then(() => readFile(path)),
    );
    vi.useFakeTimers({ toFake: ['Date'] });
    const run = aiCreateInFolder('w/fair', 'A letter');
    const reply = await service.asked();
    // Only the date is replaced, and it jumps past the time at which the page is next due to be
    // saved. The run thus wants to save while it can't yet read its page. By the time it can, the
    // service has finished, and a late save would overwrite the whole page with a partial one.
    vi.setSystemTime(Date.now() + 2 * SAVE_EVERY_MS);
    reply.say(
      `<!doctype html><html><head><style>p { color: navy }</style></head><body><h1>Hello</h1><p>${'Dear friends. '.repeat(40)}</p><p>And`,
    );
    await expect.poll(() => fileEditGen.get()?.html).toContain('friends');
    service.files.set(LETTER, OLD);
    service.marker = { status: 'done' };
    read.resolve();
    reply.send({ type: 'end' });
    await run;
    expect(stored(LETTER)).toBe(OLD);
  });

  // A failed look for the marker says nothing about the page. Four looks fail and the fifth says
  // `done`; until then the page stays watched, and no recovery card may appear.
  test('that goes on without this window is not called lost while the computer finds its line again', async () => {
    const serve = window.fetch;
    let looks = 0;
    vi.stubGlobal('fetch', async (address: string, given: RequestInit = {}) => {
      if (!address.includes('/ai/gen/marker')) return serve(address, given);
      if (++looks <= 4) throw new TypeError('Failed to fetch');
      service.files.set(PLAN, OLD);
      return Response.json({ status: 'done' });
    });
    service.files.set(PLAN, withBanner(OLD));
    onTestFinished(followPagesInTheMaking());
    await handleOpenFilePath(PLAN);
    await expect.poll(() => fileEditGen.get()?.filePath).toBe(PLAN);
    await expect.poll(() => fileEditGen.get()).toBeNull();
    expect([failedAiContext.get(), stored()]).toEqual([null, OLD]);
  });

  test('that goes on without this window is stopped also when its page gets another name meanwhile', async () => {
    let status = 'generating';
    const serve = window.fetch;
    vi.stubGlobal('fetch', async (address: string, given: RequestInit = {}) => {
      if (!address.includes('/ai/gen/marker')) return serve(address, given);
      // The marker goes where the page goes.
      const path = new URL(address, location.origin).searchParams.get('filePath') ?? '';
      // Like the service, it knows a marker only under the page's present path. A stop sent to the
      // old path would end here and cancel nothing, so the test passes only if the stop follows
      // the rename.
      if (!service.files.has(path)) return Response.json({ status: null });
      if (given.method === 'DELETE') status = 'cancelled';
      return Response.json({ status });
    });
    service.files.set(PLAN, withBanner(OLD));
    onTestFinished(followPagesInTheMaking());
    await handleOpenFilePath(PLAN);
    await expect.poll(() => fileEditGen.get()?.filePath).toBe(PLAN);
    const filePath = 'w/market/index.html';
    service.files.set(filePath, stored()!);
    service.files.delete(PLAN);
    onExternalChange({ type: 'rename', filePath: 'w/fair', newPath: 'w/market' });
    // Nobody writes in it until it is whole.
    expect(fileEditGen.get()?.filePath).toBe(filePath);
    sendWindowEvent(STOP_AI_EVENT);
    const ended = { filePath, stopped: true };
    await expect.poll(() => failedAiContext.get(), { timeout: 5000 }).toMatchObject(ended);
    await expect.poll(() => [fileEditGen.get(), openFile.get()?.filePath]).toEqual([null, filePath]);
  });

  // The banner in the page says that it is being written, and no marker confirms it.
  // `hydrateFailedAiFromMarker` then takes the page as interrupted, stores it without the banner
  // and notes the failure, after which it is opened anew for writing.
  test('that the service knows nothing of any more ends as failed, and its page can be written in', async () => {
    service.files.set(PLAN, withBanner(OLD));
    onTestFinished(followPagesInTheMaking());
    await handleOpenFilePath(PLAN);
    await expect.poll(() => failedAiContext.get()).toMatchObject({ kind: 'file', filePath: PLAN });
    await expect.poll(() => [fileEditGen.get(), openFile.get()?.content]).toEqual([null, stored()]);
    expect(stored()).not.toContain('banner');
  });
});

describe('errors of the open page', () => {
  let pages = 0;
  const fail = (message: string, more = {}) => sendWindowEvent(PAGE_SCRIPT_ERROR_EVENT, { message, ...more });

  beforeEach(async () => {
    // A path of its own for each test, so that whatever is remembered about one page can't count
    // for the next.
    const path = `w/fair/${++pages}.html`;
    service.files.set(path, OLD);
    await handleOpenFilePath(path);
    pageErrorReport.set(null);
    // Vitest calls a function that `beforeEach` returns once the test is over, so the listeners
    // don't pile up from test to test.
    return installPageErrors();
  });

  // The same error sent three times counts once. A broken link and an error from another page give
  // no report at all, so their count is `undefined` and not 0. A failed request to a different
  // host is the page's own matter and does count.
  test.each([
    [{ kind: 'resource', source: 'a.png' }, 1],
    [{ kind: 'broken-link' }, undefined],
    [{ kind: 'error', page: 'w/other.html' }, undefined],
    [{ kind: 'network', status: 500, source: 'https://elsewhere.test/api/v1/x' }, 1],
  ])('%j counts %s, a while after the last one', (error, count) => {
    vi.useFakeTimers();
    for (let n = 0; n < 3; n++) {
      sendWindowEvent(PAGE_CLIENT_ERROR_EVENT, { message: 'failed', ...error });
      // Each error starts the wait again. Three times all but a millisecond goes by without a
      // report, and the single millisecond after the loop completes the last wait.
      vi.advanceTimersByTime(PILL_AFTER_MS - 1);
    }
    expect(pageErrorReport.get()).toBeNull();
    vi.advanceTimersByTime(1);
    expect(pageErrorReport.get()?.count).toBe(count);
  });

  // The address has no host, so it is the app's own service that answers with 502. A script error
  // right after it is probably a consequence, and the page isn't charged with it.
  test('are not blamed on it while the service itself fails', () => {
    vi.stubGlobal('fetch', async () => Response.json({}));
    sendWindowEvent(PAGE_CLIENT_ERROR_EVENT, {
      kind: 'network',
      message: 'x',
      status: 502,
      source: '/api/v1/x',
    });
    fail('data is undefined');
    expect(pageErrorReport.get()).toBeNull();
  });

  test('are told to the service by their class, without a word of the page', () => {
    const send = vi.spyOn(window, 'fetch').mockResolvedValue(new Response(null, { status: 204 }));
    onTestFinished(() => send.mockRestore());
    fail('TypeError: ada is not a function', { source: 'https://cdn.test/payroll/ada.js', line: 3, col: 7 });
    fail('Unexpected ada', { source: 'ada.html' });
    const sent = send.mock.calls.filter(([address]) => address === '/api/v1/log').map(([, init]) => init!.body);
    expect(sent.map((body) => JSON.parse(String(body)).events[0].properties)).toMatchObject([
      { kind: 'page_error', class: 'js.type.other', source: 'https://cdn.test/:2', stack: '3:7' },
      { kind: 'page_error', class: 'js.error.other' },
    ]);
    expect(sent.join()).not.toMatch(/ada|payroll/);
  });

  // Putting the errors away holds for those already known, however often they return. A new one
  // brings the report back with all three: a, b and c.
  test('stay put away while one of them comes again and again', () => {
    fail('a is no function');
    fail('b is missing');
    dismissPageErrors();
    for (let n = 0; n < 60; n++) fail('b is missing');
    expect(pageErrorReport.get()).toBeNull();
    fail('c is missing');
    expect(pageErrorReport.get()?.count).toBe(3);
  });

  test('go to the AI twice at most, and the fix is offered only before the first', async () => {
    const instructions: string[] = [];
    for (const isOffered of [true, false]) {
      fail('a is no function', { source: 'a.js', line: 3 });
      fail('b is missing');
      expect(pageErrorReport.get()?.healable).toBe(isOffered);
      // Both have to be started together: the fix waits for the answer, and the answer waits for
      // the request that the fix sends.
      const [, { request }] = await Promise.all([fixPageErrorsWithAi(), service.answer(OLD)]);
      instructions.push(request.messages[0]!.content);
    }
    expect(instructions[1]).toBe(
      'The console/runtime reported:\n- (error) a is no function [a.js:3]\n- (error) b is missing',
    );
    fail('c');
    // Nobody answers here, so this returns only because a third fix sends no request. The report
    // stays, and it counts c alone, since a and b went with the fix before.
    await fixPageErrorsWithAi();
    expect(pageErrorReport.get()?.count).toBe(1);
  });

  // A whole page as the answer ends in success, and words that are no page end in an error. Either
  // way the loading notice has to be gone, or it would stay beside the result.
  test.each([
    [OLD, 'success'],
    ['No.', 'error'],
  ])('a fix by hand that is answered %j ends with a notice of %s', async (reply, kind) => {
    await Promise.all([runManualScriptFix('Mend the counter'), service.answer(reply)]);
    const kinds = currentNotices().toasts.map((toast) => toast.kind);
    expect([kinds.at(-1), kinds.includes('loading')]).toEqual([kind, false]);
  });
});
