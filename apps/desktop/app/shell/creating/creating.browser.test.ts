// A create session from its doors to its end: what each door sets, what the address says, and where the person is left.
import { createElement, Suspense } from 'react';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { chatFeature, NO_CHAT } from '../../chat/chat-feature.ts';
import type { ChatCreateRequest } from '../../chat/create-request.ts';
import { forgetWaiting, waitingHandoffs } from '../../chat/store/waiting-handoffs.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { takeChatRequest } from '../../core/chat-prefill.ts';
import { chooseFiles } from '../../core/host/choose-files.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { session } from '../../core/session/session.ts';
import { ELEMENT_CREATE_EVENT } from '../../core/window-events.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { unsentMaterials, unsentRequest } from '../../create/composer/panel-requests.ts';
import { forgetStreamRequest, keepStreamRequest } from '../../create/composer/request-recall.ts';
import { dropHeld, getHeldItems, holdFiles } from '../../create/materials/held.ts';
import { takeOnboardingJob } from '../../create/onboarding/dispatch.ts';
import type { IntakeResult } from '../../generation/intake/intake-overlay.tsx';
import { aiActivityLog } from '../ai-runs/activity-log.ts';
import { discardStoppedBuild } from '../ai-runs/build-place.ts';
import { AIPanelScreen } from '../ai-runs/panel-screen.tsx';
import { aiRunning, clearStatus, lastAiEditRequest } from '../ai-runs/run-status.ts';
import { startChatBuild } from '../chat/chat-builds.tsx';
import { closeOpenFile } from '../open-page/close-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { dismissComposer, openCreateView } from '../place/create-view.ts';
import { showDrive } from '../place/landing.ts';
import { place, setPlace } from '../place/place.ts';
import { GUEST_GEN_SEEN_KEY } from '../session/guests/became-account.ts';
import { closeSignUpAsk, signUpAsk, takeHeldAction } from '../session/guests/sign-up-ask.ts';
import { onIntakeBuild } from './after-asking.ts';
import { giveAnswers } from './ask-before.ts';
import {
  consumeAskedMaterials,
  consumeAttachedMaterials,
  consumeHeldMaterials,
  giveBackMaterials,
} from './attached-materials.ts';
import { onStartCreate } from './chat-create.ts';
import { closeCreateOverlay } from './close-create.ts';
import { composerCreate } from './composer-create.ts';
import { aiFolderOverlay, openCreatePanel } from './create-panel.ts';
import { createSessionId } from './create-session.ts';
import { installCreateSteps } from './create-steps.ts';
import { createInDrive } from './drive-create.ts';
import { cancelIntake, endCreateFlow } from './end-create-flow.ts';
import { attachedIn, attachments, setAttachments } from './flow/attachments.ts';
import { chatBuild, writeChatBuild } from './flow/chat-host.ts';
import { createFlow, galleryOffer, rememberedBuild, setFlow } from './flow/flow-state.ts';
import { intake, NO_INTAKE } from './flow/intake.ts';
import { composerSeed } from './flow/pending-prompt.ts';
import { AiFolderPanel } from './panel/ai-folder-panel.tsx';
import { sendRequest } from './panel/send-request.ts';
import { CREATE_CALL } from './panel-calls.ts';
import { openEditor, openNow } from './result-landing.ts';
import { onRunEnded } from './run-ended.ts';
import { maybeNudgeGuestSignup } from './sign-up-nudge.ts';
import { giveBackRequest } from './stream/run-request.ts';
import { watchedRun, watchRun } from './stream/watched-run.ts';
import { openVideoFlow } from './video-flow.ts';

// With `spy: true` the modules keep their real code and their exports become spies. A test can
// then steer one function, as inPrivateMode is steered below, while the rest works as usual.
// Vitest hoists these calls above the imports.
vi.mock('../../core/ai/ai-routing.ts', { spy: true });
vi.mock('../../core/host/choose-files.ts', { spy: true });
vi.mock('../ai-runs/build-place.ts', { spy: true });

/**
 * The tests rewrite the address of the page that they run in, so it is kept here and put back
 * after each of them.
 */
const START = location.href;
/**
 * The two pages differ in the data-lx-doc mark. The test of previews relies on it: doc.html is
 * expected to open without the full-screen preview, and site.html with it.
 */
const PAGES: Record<string, string> = {
  'ws/A/doc.html': '<main data-lx-doc></main>',
  'ws/A/site.html': '<p>Hi</p>',
};
/**
 * Put into createFlow, this makes the flow hold a run. onRunEnded then leaves the result unopened
 * until openNow is called, and closing can remember or discard the build by its folder.
 */
const RUN = { prompt: 'A plan', folder: 'ws/A', kind: 'page' };
/**
 * The tests spread this and override single fields. The threadId matters beyond the request:
 * folders such as ws/.chat/u/thread123/Talk carry it, and that is how a run is recognised as this
 * conversation's own.
 */
const FROM_CHAT: ChatCreateRequest = {
  request: 'A talk',
  title: 'Talk',
  materialIds: [],
  outputType: 'presentation',
  source: 'chat',
  threadId: 'thread123',
};

/**
 * Every address that the stub below is asked for. The stub pushes to the variable and not to a
 * fixed array, so a test can assign a new array midway and count from there.
 */
let asked: string[];
let endSteps: () => void;

/**
 * Reads the address anew at each call, so the function itself can be handed to expect.poll.
 */
const query = () => Object.fromEntries(new URLSearchParams(location.search));
const signIn = (isGuest: boolean) =>
  session.set({ user: { id: 'u', displayName: null, email: null, isGuest }, authChecked: true });

// The order counts. The fetch and host stubs are there before the stores change and the drive is
// shown, and installCreateSteps comes last, because it writes the step at once and must find the
// address of ws/A. Tests later expect exactly { view: 'files', at: 'A' }.
beforeEach(async () => {
  asked = [];
  // An address with /materials in it gets a list with one file, b.pdf under the id b, and any
  // other gets an empty object. The activity log test finds the name b.pdf through this list.
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    return Response.json(address.includes('/materials') ? [{ id: 'b', originalFileName: 'b.pdf' }] : {});
  });
  // The host can read files here and do nothing else. Tests whose flow also imports a folder
  // replace it with one that has importFolder.
  vi.stubGlobal('veskarune', {
    readFile: async (path: string) => ({ success: true, content: PAGES[path], permissions: { write: true } }),
  });
  // Set before each test, so that a test which turns Private Mode on doesn't leave it on for the
  // next.
  vi.mocked(inPrivateMode).mockReturnValue(false);
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Ws' } as WorkspaceSummary);
  signIn(false);
  await showDrive('files', 'ws/A');
  endSteps = installCreateSteps();
});
// The steps end first, so that emptying the stores doesn't schedule new writes to the address. The
// globals are given back last, because cancelling and closing may still call fetch or the host.
afterEach(async () => {
  endSteps();
  clearStatus();
  cancelIntake();
  setAttachments({ ids: [] });
  closeSignUpAsk();
  aiFolderOverlay.set(null);
  chatFeature.set(NO_CHAT);
  await closeOpenFile({ discard: true });
  history.replaceState(null, '', START);
  vi.unstubAllGlobals();
});

describe('the doors', () => {
  // The step is written in a microtask, hence the poll. replaceState fires no popstate, so the
  // event is dispatched by hand; its listener finds an address without the ai-intake step and
  // empties the intake at once, which is why the last line needs no poll.
  it('the composer opens the intake, which the address names; Back closes it', async () => {
    composerCreate('A plan');
    await expect.poll(query).toMatchObject({ step: 'ai-intake', cs: createSessionId.get() });
    history.replaceState(null, '', '?view=files');
    window.dispatchEvent(new PopStateEvent('popstate'));
    expect(intake.get().prompt).toBeNull();
  });

  // Unlike replaceState, history.back does its work later and fires popstate itself. Equal
  // addresses mean that neither the step nor the session's id has stayed behind, and
  // createOverlayOpen shows that the composer is still open beneath.
  it('from the questions, Back leads to the composer that they came from', async () => {
    const before = location.href;
    setPlace({ createOverlayOpen: true });
    composerCreate('A plan');
    await expect.poll(query).toMatchObject({ step: 'ai-intake' });
    history.back();
    await expect.poll(() => intake.get().prompt).toBeNull();
    expect(location.href).toBe(before);
    expect(place.get().createOverlayOpen).toBe(true);
    setPlace({ createOverlayOpen: false });
  });

  // The whole intake is compared with NO_INTAKE and not the prompt alone: a film asked for in the
  // drive also sets pictureFolder, and a leftover of it would belong to the next request.
  it('from the questions about a film, Back leads to where it was asked for, and the next request is no film', async () => {
    const before = location.href;
    createInDrive('video-ai', 'ws/A', { initialPrompt: 'A film' });
    await expect.poll(query).toMatchObject({ step: 'ai-intake' });
    history.back();
    await expect.poll(() => intake.get()).toEqual(NO_INTAKE);
    expect(location.href).toBe(before);
  });

  // The composer's words are sent at once, whereas the panel's request comes with no words of its
  // own and waits in the chat with send false. Its mode is 'build' because cowrites isn't set. The
  // last line makes sure that neither the questions nor the panel came up as well.
  it('in Private Mode, the chat takes what the composer and the panel would', () => {
    vi.mocked(inPrivateMode).mockReturnValue(true);
    chatFeature.set({ ...NO_CHAT, usable: true });
    composerCreate('A plan');
    expect(takeChatRequest()).toMatchObject({ text: 'A plan', send: true, target: { folderPath: 'ws' } });
    openCreatePanel(CREATE_CALL, { folderPath: 'ws/A', visualFormat: 'presentation' });
    expect(takeChatRequest()).toMatchObject({
      send: false,
      target: { folderPath: 'ws/A', kind: 'presentation', mode: 'build' },
    });
    expect([intake.get().prompt, aiFolderOverlay.get()]).toEqual([null, null]);
  });

  // aiRunning is set by hand, with no run behind it. Words that are still in the field after Enter
  // show that the request was held back and not lost. The notices are dismissed here because their
  // store outlives the test and afterEach doesn't empty it.
  it('a request for a folder that comes while something is being made stays in Vyr’s panel', async () => {
    aiRunning.set({ active: true, status: '' });
    const panel = createElement(AIPanelScreen, { about: undefined, onClose() {} });
    const screen = await render(createElement(Suspense, null, panel));
    const field = screen.getByTestId('ai-panel-prompt');
    await field.fill('Friendlier');
    await userEvent.keyboard('{Enter}');
    await expect.element(field).toHaveValue('Friendlier');
    await field.fill('');
    for (const { id } of currentNotices().toasts) dismissToast(id);
  });

  // The workspace keeps its id w, but its slug changes from ws to mia between the request and the
  // sign-up. The held action therefore has to read the workspace when it runs: the expected folder
  // is mia, with the files that are attached there. The first pair of parentheses takes the
  // action, the second runs it.
  it('a guest’s video waits for their account, and goes on with its files in the workspace under its new address', async () => {
    signIn(true);
    composerCreate('A film', { kind: 'video' });
    expect([signUpAsk.get()?.reason, intake.get().prompt]).toEqual(['video', null]);
    activeWorkspace.set({ id: 'w', slug: 'mia' } as WorkspaceSummary);
    setAttachments({ wsSlug: 'mia', ids: ['a'] });
    takeHeldAction()();
    expect(await vi.waitUntil(() => takeChatRequest())).toMatchObject({
      text: 'A film',
      send: true,
      materialIds: ['a'],
      target: { folderPath: 'mia', kind: 'video' },
    });
  });

  // Each row gives the composer's options and the `makes` that the job must carry: nothing for a
  // page, the format for a presentation, the kind for a video. The title shows the first column
  // alone.
  it.each([
    ['a page', {}, null],
    ['a presentation', { format: 'presentation' }, 'presentation'],
    ['a video', { kind: 'video' }, 'video'],
  ] as const)(
    '%s that a guest has asked for waits with its files when they log in to an account that they have',
    async (_, options, makes) => {
      // Logging in elsewhere leaves the app, so the request has to travel in an address. goOnAt
      // builds that address, replaceState puts it in the bar without loading it, and
      // takeOnboardingJob reads the job back. The fetch answer with hasRun true is what brings up
      // the ask for a page and a presentation, too.
      signIn(true);
      vi.stubGlobal('fetch', async () => Response.json({ isGuest: true, hasRun: true }));
      setAttachments({ ids: ['a'], wsSlug: 'ws' });
      composerCreate('A plan', options);
      const ask = await vi.waitUntil(() => signUpAsk.get());
      history.replaceState(null, '', ask.goOnAt!());
      expect(takeOnboardingJob()).toMatchObject({
        prompt: 'A plan',
        materialIds: ['a'],
        makes,
        isFromApp: true,
      });
    },
  );

  // The files move with the request and aren't copied: once the chat has them, the list of ws is
  // empty, so the composer's next request doesn't carry them a second time.
  it('a video that the chat makes has the files of the composer', async () => {
    chatFeature.set({ ...NO_CHAT, usable: true, builds: true });
    setAttachments({ ids: ['a'], wsSlug: 'ws' });
    composerCreate('A film', { kind: 'video' });
    const request = await vi.waitUntil(() => takeChatRequest());
    expect(request).toMatchObject({ text: 'A film', send: true, materialIds: ['a'] });
    expect(attachedIn('ws')).toEqual([]);
  });

  // The block names its page under the slug old, while the open page is ws/A/site.html. It must
  // still count as the same page. toBe compares the object itself, so opening the page again would
  // fail the test even with an equal path.
  it('a video block of the open page starts without opening it again', async () => {
    await handleOpenFilePath('ws/A/site.html');
    const [before, hear] = [openFile.get(), vi.fn()];
    window.addEventListener(ELEMENT_CREATE_EVENT, hear, { once: true });
    await openVideoFlow({ kind: 'block', pagePath: 'old/A/site.html', payload: 7 });
    expect(hear.mock.lastCall?.[0].detail).toEqual({ channel: 'element-create:start', payload: 7 });
    expect(openFile.get()).toBe(before);
  });

  // Each row overrides FROM_CHAT, which asks for a presentation, and names what the intake must
  // hold. With the intent 'form' the same outputType gives no visualFormat. Into the same folder,
  // a presentation becomes a folder edit, but an image sets pictureFolder and has no agent
  // context.
  it.each<[Partial<ChatCreateRequest>, object]>([
    [{}, { visualFormat: 'presentation', agentContext: null }],
    [{ intent: 'form' }, { visualFormat: null, contentIntent: 'form' }],
    [
      { into: { kind: 'page', path: 'ws/A/doc.html' } },
      { agentContext: { kind: 'file-agent', aiPrompt: 'A talk' } },
    ],
    [{ into: { kind: 'folder', path: 'ws/A' } }, { agentContext: { kind: 'folder-edit', offerDesign: true } }],
    [
      { outputType: 'image', into: { kind: 'folder', path: 'ws/A' } },
      { pictureFolder: 'ws/A', agentContext: null },
    ],
  ])('the chat asks for %j', (request, expected) => {
    // The store keeps its value from row to row, so it is emptied before the request. Afterwards
    // it may be filled for a request into a page, and for no other row.
    lastAiEditRequest.set(null);
    onStartCreate({ ...FROM_CHAT, ...request });
    expect(intake.get()).toMatchObject({ prompt: 'A talk', ...expected });
    expect(lastAiEditRequest.get() !== null).toBe(request.into?.kind === 'page');
  });

  // The `asking` flag decides. While it is true, the second request replaces the first. Once it is
  // false, the third is refused with a notice and kept under its thread in waitingHandoffs. That
  // store is emptied by hand at the end, as afterEach doesn't do it.
  it('a chat build makes way while it asks, but not while it is written', async () => {
    onStartCreate(FROM_CHAT);
    onStartCreate({ ...FROM_CHAT, request: 'Second' });
    await expect.poll(() => intake.get().prompt).toBe('Second');
    chatBuild.update((build) => ({ ...build!, asking: false }));
    onStartCreate({ ...FROM_CHAT, request: 'Third' });
    expect(chatBuild.get()?.request.request).toBe('Second');
    expect(currentNotices().toasts.at(-1)?.message).toMatch(/still building/);
    expect(waitingHandoffs.get()).toMatchObject([{ threadId: FROM_CHAT.threadId, request: 'Third' }]);
    forgetWaiting();
  });

  // Two sets of files must not mix: c1 belongs to the conversation and m1 to the composer. While
  // the conversation asks, consumeAskedMaterials gives c1 and leaves m1 attached.
  it('what is attached to the composer stays there while a conversation builds with its own files', async () => {
    setAttachments({ ids: ['m1'], wsSlug: 'ws' });
    onStartCreate({ ...FROM_CHAT, materialIds: ['c1'] });
    await expect.poll(() => intake.get().prompt).toBe('A talk');
    expect((await consumeAskedMaterials()).materialIds).toEqual(['c1']);
    cancelIntake();
    expect(attachments.get().ids).toEqual(['m1']);
    // Another one has ended, and its page isn't there: the composer's next request still has its files.
    onStartCreate(FROM_CHAT);
    // The build is ended by hand with no page to open, so it still lies in chatBuild when the
    // composer asks. The files must then be the composer's m1 and not the empty list of that ended
    // build.
    chatBuild.update((build) => ({ ...build!, ended: { openPath: null, outcome: 'error' } }));
    composerCreate('A plan');
    await expect.poll(() => intake.get().prompt).toBe('A plan');
    expect((await consumeAskedMaterials()).materialIds).toEqual(['m1']);
    cancelIntake();
  });

  // Busy work is checked at two moments. Here it runs before the build starts, so no questions
  // come up and a notice says why.
  it('a conversation builds nothing while something else is being made, and takes nothing of that for its own', async () => {
    aiRunning.set({ active: true, status: 'Writing' });
    await startChatBuild(FROM_CHAT);
    expect([chatBuild.get(), intake.get().prompt]).toEqual([null, null]);
    expect(currentNotices().toasts.at(-1)?.message).toMatch(/still at work/);
    clearStatus();
    // Vyr has begun to work on a page while the questions were there.
    onStartCreate(FROM_CHAT);
    // Here the work begins between the questions and their answers. onIntakeBuild has to let go of
    // the chat build, or the page that is being worked on would be taken for the conversation's
    // result.
    aiRunning.set({ active: true, status: 'Writing' });
    await onIntakeBuild({ aiPrompt: 'A talk', intake: null } as IntakeResult);
    expect(chatBuild.get()).toBeNull();
  });

  // A failed run has no card yet, since the person may still try again or keep what is there. Both
  // ways out must lead to one card, and then the conversation's build is over.
  it.each([
    ['tried again', () => onRunEnded('ws/A/site.html', 'done')],
    ['kept as far as it is', openEditor],
  ])('a build of a conversation that has failed and is %s has its card there', async (_, goOn) => {
    // Counts the calls for a card among the addresses asked for so far; each poll counts again.
    const cards = () => asked.filter((address) => address.includes('/page-artifacts')).length;
    await startChatBuild(FROM_CHAT);
    await expect.poll(() => intake.get().prompt).toBe('A talk');
    setFlow({ run: RUN });
    await onRunEnded('ws/A/site.html', 'error');
    expect(cards()).toBe(0);
    await goOn();
    await expect.poll(cards).toBe(1);
    await expect.poll(() => chatBuild.get()).toBeNull();
  });

  // The stopped page lies in the conversation's own folder. Its card is held back after the
  // cancel, so whatever takes the build's place has to send it first. The two rows cover another
  // build of the chat and a request of the composer.
  it.each([
    ['another one there', () => startChatBuild({ ...FROM_CHAT, request: 'A poem' })],
    ['a request of the composer', () => composerCreate('A poem')],
  ])(
    'what a stopped build has left in its conversation gets its card before %s takes its place',
    async (_, goOn) => {
      const cards = () => asked.filter((address) => address.includes('/page-artifacts')).length;
      const folder = 'ws/.chat/u/thread123/Talk';
      await startChatBuild(FROM_CHAT);
      await expect.poll(() => intake.get().prompt).toBe('A talk');
      intake.set(NO_INTAKE);
      setFlow({ run: { ...RUN, folder } });
      await onRunEnded(`${folder}/index.html`, 'cancelled');
      expect(cards()).toBe(0);
      // Not awaited, because what counts comes in two steps that are polled one after the other:
      // first the card of the old page, then the questions of the new request.
      void goOn();
      await expect.poll(cards).toBe(1);
      await expect.poll(() => intake.get().prompt).toBe('A poem');
    },
  );

  // The build taken up here has nothing to do with the questions on screen. Both the chat build
  // and its intake must go, or that run would end as the conversation's. afterEach doesn't reset
  // watchedRun, so the test does.
  it('a build that is taken up from the tray is none of a conversation that still asks its questions', async () => {
    onTestFinished(() => watchedRun.set(null));
    onStartCreate(FROM_CHAT);
    await expect.poll(() => intake.get().prompt).toBe('A talk');
    await watchRun(RUN, { isEdit: false, reword() {} }, async () => null);
    expect([chatBuild.get(), intake.get().prompt]).toEqual([null, null]);
  });

  // Several refusals in a row, each without a trace: the composer's questions are on screen, audio
  // is asked for, another workspace is named, or the workspace changes meanwhile. The last call is
  // the same request under the right conditions, and it works, so the refusals didn't come from a
  // state left broken.
  it('a late answer of the chat takes the place of no other questions, and starts nothing in another workspace', async () => {
    composerCreate('A plan');
    await expect.poll(() => intake.get().prompt).toBe('A plan');
    await startChatBuild(FROM_CHAT);
    expect([chatBuild.get(), intake.get().prompt]).toEqual([null, 'A plan']);
    cancelIntake();
    await startChatBuild({ ...FROM_CHAT, outputType: 'audio' });
    expect(openOverlays.get().size).toBe(0);
    await startChatBuild(FROM_CHAT, 'another');
    expect(chatBuild.get()).toBeNull();
    const here = activeWorkspace.get()!;
    // The call is started and not awaited, so the workspace changes while it is under way. A check
    // at its start alone would pass; it has to look again before it shows anything.
    const starting = startChatBuild(FROM_CHAT);
    activeWorkspace.set({ ...here, id: 'another', slug: 'another' });
    await starting;
    expect(chatBuild.get()).toBeNull();
    activeWorkspace.set(here);
    await startChatBuild(FROM_CHAT);
    expect(intake.get().prompt).toBe('A talk');
  });

  // Collects the instance of each value that chatBuild takes. Two builds would give two instances,
  // and a build that was emptied in between would add undefined, so a size of 1 rules out both.
  it('a build that is begun twice before anything shows is there once', async () => {
    const begun = new Set<unknown>();
    onTestFinished(chatBuild.subscribe(() => begun.add(chatBuild.get()?.instance)));
    await Promise.all([startChatBuild(FROM_CHAT), startChatBuild(FROM_CHAT)]);
    await expect.poll(() => intake.get().prompt).toBe('A talk');
    expect(begun.size).toBe(1);
  });

  // Three starts against one run that another window has. A run of another thread doesn't count, a
  // page that is being written isn't built again, and a run of the same thread is followed to its
  // end.
  it('a conversation that is taken up again shows what another window builds for it, and builds nothing twice', async () => {
    const others = fetch;
    vi.stubGlobal('veskarune', {
      ...window.veskarune,
      importFolder: async () => ({ success: true, tree: [] }),
    });
    const filePath = 'ws/.chat/u/thread123/Talk/index.html';
    // The stub reads this variable at each request, so setting it to 'done' later is what lets the
    // following come to its end.
    let state = 'generating';
    vi.stubGlobal('fetch', (address: string) =>
      address.includes('/ai/gen/runs')
        ? Response.json({ runs: [{ id: 'r', filePath, state, title: 'Talk' }] })
        : others(address),
    );
    // The run's path has thread123 in it and this request has thread456, so the run isn't its own
    // and the questions come up as usual.
    await startChatBuild({ ...FROM_CHAT, threadId: 'thread456', isAgain: true });
    await expect.poll(() => intake.get().prompt).toBe('A talk');
    cancelIntake();
    const into = { kind: 'page', path: filePath };
    // Again thread456, but now it is to go into the very page that the run is writing. Nothing may
    // start, and no questions come up.
    await startChatBuild({ ...FROM_CHAT, threadId: 'thread456', into, isAgain: true });
    expect([chatBuild.get(), intake.get().prompt]).toEqual([null, null]);
    asked = [];
    // Now the thread matches. The build goes straight to asking false, with the folder of the
    // run's page. `asked` was emptied just before, so the check for build-target covers this start
    // alone: a followed build has its folder already and must not ask for a new one.
    const following = startChatBuild({ ...FROM_CHAT, isAgain: true });
    await expect
      .poll(() => chatBuild.get())
      .toMatchObject({ asking: false, request: { folderPath: 'ws/.chat/u/thread123/Talk' } });
    expect(intake.get().prompt).toBeNull();
    expect(asked.filter((address) => address.includes('build-target'))).toEqual([]);
    state = 'done';
    await following;
    await expect.poll(() => asked.some((address) => address.includes('/page-artifacts'))).toBe(true);
    endCreateFlow();
  });

  // The drawing is held open by a promise, so the run can be seen while it is under way. By then
  // the conversation's questions must have given way, or the picture would be filed as its build.
  it('a picture that is asked for in the drive goes into no conversation that still asks its questions', async () => {
    const drawn = Promise.withResolvers<Response>();
    const others = fetch;
    vi.stubGlobal('fetch', (address: string) =>
      address.endsWith('/images/draw') ? drawn.promise : others(address),
    );
    vi.stubGlobal('veskarune', { importFolder: async () => ({ success: true, tree: [] }) });
    onStartCreate(FROM_CHAT);
    const sending = sendRequest({ folderPath: 'ws/A', visualFormat: 'image' }, 'A boat');
    await expect.poll(() => createFlow.get().run?.kind).toBe('images');
    expect([chatBuild.get(), intake.get().prompt]).toEqual([null, null]);
    drawn.resolve(Response.json({ url: 'boat.png' }));
    expect(await sending).toBe(true);
    endCreateFlow();
  });

  // Questions that are merely asked give way to a request made by hand in the drive. The next test
  // has the opposite case, in which the conversation's build is already being written.
  it('the questions about a film that is asked for in the drive come up there, whatever a conversation still asks', async () => {
    onStartCreate(FROM_CHAT);
    await expect.poll(() => intake.get().prompt).toBe('A talk');
    createInDrive('video-ai', 'ws/A', { initialPrompt: 'A film' });
    await expect.poll(() => intake.get()).toMatchObject({ prompt: 'A film', pictureFolder: 'ws/A' });
    expect(chatBuild.get()).toBeNull();
  });

  // The same film is asked for twice. While work runs it is refused with a notice and the build
  // stays. After clearStatus, with nothing else changed, it gets its questions: the running work
  // is what held it back.
  it('while a conversation’s build is being written, no questions come up in it that were asked elsewhere', async () => {
    onStartCreate(FROM_CHAT);
    await expect.poll(() => intake.get().prompt).toBe('A talk');
    writeChatBuild();
    intake.set(NO_INTAKE);
    aiRunning.set({ active: true, status: 'Vyr is writing' });
    createInDrive('video-ai', 'ws/A', { initialPrompt: 'A film' });
    expect([intake.get().prompt, chatBuild.get() !== null]).toEqual([null, true]);
    expect(currentNotices().toasts.at(-1)?.message).toMatch(/still at work/);
    clearStatus();
    createInDrive('video-ai', 'ws/A', { initialPrompt: 'A film' });
    await expect.poll(() => intake.get().prompt).toBe('A film');
  });

  // makeFolder must wait until the questions are answered, so leaving them makes no folder. The
  // words and files are found again under the request's own place and not in the composer's
  // attachments, which are empty. They are looked up with another object than the one sent, so
  // what it says counts and not its identity.
  it('whoever leaves the questions finds their request again, with all that was attached, and no empty folder', async () => {
    const about = { folderPath: 'ws/A' };
    const makeFolder = vi.fn(async () => 'ws/A/New');
    setAttachments({ ids: ['m1'], wsSlug: 'ws' });
    const sending = sendRequest({ ...about, makeFolder }, 'A plan');
    await vi.waitFor(() => expect(intake.get().prompt).toBe('A plan'));
    cancelIntake();
    expect(await sending).toBe(false);
    expect([unsentRequest(about), unsentMaterials(about), attachments.get().ids]).toEqual([
      'A plan',
      ['m1'],
      [],
    ]);
    expect(makeFolder).not.toHaveBeenCalled();
  });

  // Here the questions are answered, but makeFolder gives null, which means that no folder could
  // be made. sendRequest then answers false and gives back words and files just as a cancel does.
  it('a request that comes to nothing, or is to be put in other words, brings back what was attached to it', async () => {
    const about = { folderPath: 'ws/B' };
    setAttachments({ ids: ['m1'], wsSlug: 'ws' });
    const sending = sendRequest({ ...about, makeFolder: async () => null }, 'A plan');
    await vi.waitFor(() => expect(intake.get().prompt).toBe('A plan'));
    giveAnswers({ aiPrompt: 'A plan' } as IntakeResult);
    expect(await sending).toBe(false);
    expect([unsentRequest(about), unsentMaterials(about)]).toEqual(['A plan', ['m1']]);
    // Giving back a request also opens the panel for it, so the overlay holds the request under
    // which m2 is found.
    giveBackRequest({ folderPath: 'ws/C' }, 'A plan', ['m2']);
    expect(unsentMaterials(aiFolderOverlay.get()!)).toEqual(['m2']);
    aiFolderOverlay.set(null);
  });

  // The lists are joined without duplicates: a and b attached plus b and c given make a, b, c, and
  // 3 are declared. The second call finds nothing left and answers with the workspace alone. The
  // log entry lies under the workspace's id w, not its slug.
  it('what is attached grounds one run', async () => {
    setAttachments({ ids: ['a', 'b'], wsSlug: 'ws' });
    expect(await consumeAttachedMaterials(['b', 'c'])).toEqual({
      materialIds: ['a', 'b', 'c'],
      wsSlug: 'ws',
      attachmentsDeclared: 3,
    });
    expect(aiActivityLog.get().get('w')?.at(-1)?.content).toMatch(/3.*b\.pdf/);
    expect(await consumeAttachedMaterials()).toEqual({ wsSlug: 'ws' });
  });

  // A held file is uploaded as soon as a request begins. The first answer is a 400, so the file
  // must stay held through the cancel, one call and one item, and go up again with the next
  // request.
  it('what is held goes along with the next request, also after a cancelled one and a failed upload', async () => {
    onTestFinished(() => dropHeld());
    const answer = vi.fn(async () => Response.json({}, { status: 400 }));
    const others = fetch;
    vi.stubGlobal('fetch', (address: string) =>
      address.endsWith('/materials/upload') ? answer() : others(address),
    );
    holdFiles([new File(['Forty stalls'], 'plan.txt')]);
    composerCreate('A plan');
    await expect.poll(() => intake.get().prompt).toBe('A plan');
    cancelIntake();
    expect([answer.mock.calls.length, getHeldItems().length]).toEqual([1, 1]);
    answer.mockImplementation(async () => Response.json({ materialId: 'b' }));
    expect(await consumeAttachedMaterials()).toMatchObject({ materialIds: ['b'], attachmentsDeclared: 1 });
    expect(getHeldItems()).toEqual([]);
    // The request is stopped: all of it can be sent again, and is uploaded once.
    const uploads = answer.mock.calls.length;
    // What is given back returns to where it came from: b was a held file and is held again by its
    // name, c was none and becomes an attachment. Taking both once more must not raise the number
    // of uploads, so b keeps the id that it got.
    giveBackMaterials(['b', 'c']);
    expect([getHeldItems().map(({ name }) => name), attachments.get().ids]).toEqual([['plan.txt'], ['c']]);
    expect((await consumeAttachedMaterials()).materialIds?.toSorted()).toEqual(['b', 'c']);
    expect(answer.mock.calls).toHaveLength(uploads);
  });

  // The panel is sent while the upload still hangs: the chip is there, Create is pressed, and the
  // answer comes after that. lastRun shows that the run waited for the id. After the cancel the
  // file is found under the panel's request. The material list is stubbed as empty, so b can come
  // from the upload alone.
  it('a file that is still on its way up when the request is sent goes with it', async () => {
    const others = fetch;
    const upload = Promise.withResolvers<Response>();
    vi.stubGlobal('fetch', async (address: string) => {
      if (address.endsWith('/materials/upload')) return upload.promise;
      return address.includes('/materials?') ? Response.json([]) : others(address);
    });
    const about = { folderPath: 'ws/Late', initialPrompt: 'A plan' };
    const panel = await render(createElement(AiFolderPanel, { about, onClose: () => panel.unmount() }));
    await panel.getByTestId('materials-open').click();
    vi.mocked(chooseFiles).mockResolvedValueOnce([new File(['Forty stalls'], 'plan.txt')]);
    await panel.getByTestId('materials-files').click();
    await expect.element(panel.getByTestId('material-chip')).toBeVisible();
    await panel.getByRole('button', { name: 'Create', exact: true }).click();
    upload.resolve(Response.json({ materialId: 'b', status: 'PENDING' }));
    await expect.poll(() => intake.get().prompt).toBe('A plan');
    expect(attachments.get().lastRun).toEqual(['b']);
    cancelIntake();
    await expect.poll(() => unsentMaterials(about)).toEqual(['b']);
  });

  // Files belong to the workspace in which they were attached. In ws a request takes none of m1,
  // and one that names m2 gets m2 alone. Ending that flow must not drop m1, which is there once
  // its workspace is active.
  it('what was attached in another workspace waits there', async () => {
    setAttachments({ ids: ['m1'], wsSlug: 'elsewhere' });
    expect((await consumeAttachedMaterials()).materialIds).toBeUndefined();
    expect((await consumeAttachedMaterials(['m2'])).materialIds).toEqual(['m2']);
    endCreateFlow();
    activeWorkspace.set({ id: 'e', slug: 'elsewhere', name: 'Elsewhere' } as WorkspaceSummary);
    expect((await consumeAttachedMaterials()).materialIds).toEqual(['m1']);
  });

  // Setting the files of one workspace doesn't replace those of another. consumeHeldMaterials
  // takes held files and leaves attached ones alone, and closing the questions must empty neither
  // list.
  it('what is attached in two workspaces waits in both when a page is changed or a request is closed', async () => {
    setAttachments({ ids: ['m1'], wsSlug: 'ws' });
    setAttachments({ ids: ['m2'], wsSlug: 'elsewhere' });
    expect((await consumeHeldMaterials()).materialIds).toBeUndefined();
    cancelIntake();
    expect([attachedIn('ws'), attachedIn('elsewhere')]).toEqual([['m1'], ['m2']]);
    // The clean-up after each test names no workspace, so both lists are emptied by name here.
    for (const wsSlug of ['elsewhere', 'ws']) setAttachments({ ids: [], wsSlug });
  });

  // Two requests want the same file during one upload. The first is no longer wanted by the time
  // the answer comes, so it must give an empty object and not use up the file. The second gets the
  // id and the name, and nothing stays held or attached.
  it('the files of a request that was stopped go with the next one, also while they are on their way up', async () => {
    onTestFinished(() => dropHeld());
    const others = fetch;
    const upload = Promise.withResolvers<Response>();
    vi.stubGlobal('fetch', (address: string) =>
      address.endsWith('/materials/upload') ? upload.promise : others(address),
    );
    holdFiles([new File(['Forty stalls'], 'plan.txt')]);
    let isWanted = true;
    // The second argument is a function because the answer changes while the call waits: it is
    // true at the start and false when the upload is done.
    const stopped = consumeAttachedMaterials([], () => isWanted);
    isWanted = false;
    const next = consumeAttachedMaterials();
    upload.resolve(Response.json({ materialId: 'b' }));
    expect(await stopped).toEqual({});
    expect(await next).toMatchObject({ materialIds: ['b'], heldNames: ['plan.txt'] });
    expect([getHeldItems(), attachments.get().ids]).toEqual([[], []]);
  });

  // The notice is found by the file's name. It has to come up while the upload hangs and go away
  // after it, so both ends are polled.
  it('what takes long to upload is named for as long as it takes', async () => {
    onTestFinished(() => dropHeld());
    const others = fetch;
    const upload = Promise.withResolvers<Response>();
    vi.stubGlobal('fetch', (address: string) =>
      address.endsWith('/materials/upload') ? upload.promise : others(address),
    );
    const told = () => currentNotices().toasts.filter(({ message }) => message.includes('film.txt'));
    holdFiles([new File(['Forty stalls'], 'film.txt')]);
    const taking = consumeAttachedMaterials();
    await expect.poll(told).toHaveLength(1);
    upload.resolve(Response.json({ materialId: 'b' }));
    await taking;
    await expect.poll(told).toHaveLength(0);
  });

  // No composer is drawn here, so a bare textarea with the mark data-composer-input is put into
  // the page for openCreateView to find, focus and animate its frame. On the way back, `at` leaves
  // out the workspace: ws/A is A in the address.
  it('the create view leads back to the folder that it was opened in', async () => {
    const frame = document.createElement('div');
    frame.innerHTML = '<textarea data-composer-input></textarea>';
    document.body.append(frame);
    onTestFinished(() => frame.remove());
    await openCreateView();
    expect(query()).toEqual({ view: 'create' });
    await expect.poll(() => document.activeElement).toBe(frame.firstChild);
    expect(frame.getAnimations()).toHaveLength(1);
    dismissComposer();
    expect(query()).toEqual({ view: 'files', at: 'A' });
    expect(place.get()).toMatchObject({
      createOverlayOpen: false,
      mainPageOpen: false,
      driveFolderPath: 'ws/A',
    });
  });
});

describe('the end', () => {
  // Both cancelIntake and endCreateFlow end the session, and the second must find nothing left to
  // report. The poll for cs comes first, so that there is a session to cancel.
  it('tells the service of a cancelled session once', async () => {
    composerCreate('A plan');
    setAttachments({ ids: ['a'] });
    await expect.poll(query).toHaveProperty('cs');
    cancelIntake();
    endCreateFlow({ cancelled: true });
    await expect.poll(query).toEqual({ view: 'files', at: 'A' });
    expect(asked.filter((address) => address.endsWith('/ai/intake/cancel'))).toHaveLength(1);
    expect(attachments.get().ids).toEqual([]);
  });

  // With no stream, a finished page opens at once, and a cancelled one doesn't. With a run in the
  // flow even a finished page stays closed, because the stream's view is still there and openNow
  // opens it.
  it.each([
    ['done', null, 'ws/A/site.html'],
    ['cancelled', null, undefined],
    ['done', RUN, undefined],
  ])('a run that is %s, with the stream at %j, opens %s', async (outcome, run, opened) => {
    setFlow({ run });
    await onRunEnded('ws/A/site.html', outcome);
    expect(openFile.get()?.filePath).toBe(opened);
  });

  it.each([
    ['ws/A/doc.html', false],
    ['ws/A/site.html', true],
  ])('the result %s is previewed: %s', async (path, fullscreenPreview) => {
    setFlow({ run: RUN });
    await onRunEnded(path, 'done');
    await openNow();
    expect([openFile.get()?.filePath, place.get().fullscreenPreview]).toEqual([path, fullscreenPreview]);
  });

  // Traced through the steps: a run with no target and no selector gives 'planning', and as there
  // is no session, one is begun and remembered as the lone run's. clearStatus leaves no step, no
  // activity and no run in the flow, so that same session is dropped and its id leaves the
  // address.
  it('a run that came through no door takes its session out of the address again', async () => {
    aiRunning.set({ active: true, status: '' });
    await expect.poll(query).toMatchObject({ step: 'planning', cs: expect.any(String) });
    clearStatus();
    await expect.poll(query).toEqual({ view: 'files', at: 'A' });
  });

  // The flow holds no run here, so the work that ends isn't the one that a was attached for, and
  // its end must not take the file away.
  it('what is attached to the next request while something is being made is still there at its end', async () => {
    setAttachments({ ids: ['a'], wsSlug: 'ws' });
    await onRunEnded(null, 'done');
    expect(attachments.get().ids).toEqual(['a']);
  });

  // The active status makes this the middle of a build. The flow lets go of the run, but
  // rememberedBuild keeps it with the id of the session, which goes on, so that the build can be
  // found again.
  it('closing in the middle of a build keeps its session', async () => {
    composerCreate('A plan');
    setFlow({ run: RUN });
    aiRunning.set({ active: true, status: '' });
    await closeCreateOverlay();
    expect(rememberedBuild.get()).toEqual({ run: RUN, cs: expect.any(String) });
    expect([createSessionId.get(), createFlow.get().run]).toEqual([rememberedBuild.get()?.cs, null]);
  });

  // A cancelled build is discarded by one call with its folder; a failed or finished one is left.
  // The person was in the starred view before and returns there, except when the build is done:
  // then they land among the files.
  it.each([
    ['cancelled', [['ws/A']], 'starred'],
    ['error', [], 'starred'],
    ['done', [], 'files'],
  ])('closing after a run that was %s', async (outcome, discarded, dest) => {
    // The spy's calls pile up from test to test, so they are cleared before they are compared.
    vi.mocked(discardStoppedBuild).mockClear();
    await showDrive('starred');
    composerCreate('A plan');
    setFlow({ run: RUN });
    await onRunEnded(null, outcome);
    await closeCreateOverlay();
    expect(vi.mocked(discardStoppedBuild).mock.calls).toEqual(discarded);
    expect([place.get().driveDest, createSessionId.get()]).toEqual([dest, null]);
  });

  // Either reason is enough to keep the folder: in the first row the run is an edit, in the second
  // its kind is 'video' though it is no edit. A page that was there before the run would otherwise
  // be thrown away with it. watchedRun is set by hand, as no real run is watched here.
  it.each([
    ['a change of a folder', 'page', true],
    ['a video', 'video', false],
  ])('closing after %s was stopped leaves the page that was kept there before', async (_, kind, isEdit) => {
    vi.mocked(discardStoppedBuild).mockClear();
    onTestFinished(() => watchedRun.set(null));
    composerCreate('A plan');
    watchedRun.set({ isEdit, startedAt: 1, tries: 1, message: null, again() {}, reword() {} });
    setFlow({ run: { ...RUN, kind } });
    await onRunEnded(null, 'cancelled');
    await closeCreateOverlay();
    expect(discardStoppedBuild).not.toHaveBeenCalled();
  });

  // No run exists yet, so there is nothing to remember but the words. They go into composerSeed,
  // from which the composer takes its prompt.
  it('closing before the build keeps the words', async () => {
    composerCreate('A long request');
    await closeCreateOverlay();
    expect([composerSeed.get(), intake.get().prompt]).toEqual(['A long request', null]);
  });

  it('whoever closes the questions finds in the composer what they had attached, too', () => {
    composerCreate('A plan');
    setAttachments({ ids: ['a'], wsSlug: 'ws' });
    cancelIntake();
    expect(attachments.get()).toMatchObject({ ids: ['a'], wsSlug: 'ws' });
  });

  // The file a is named by the run and attached nowhere, so finding it among the attachments
  // afterwards proves that closing gave it back. That must happen for every end except 'done',
  // where the request has been met. In the first row the designs are still on offer and no end has
  // come.
  it.each([
    ['before a design is chosen', async () => galleryOffer.set({ cancel: () => null }), ['a']],
    ['after it was stopped', () => onRunEnded(null, 'cancelled'), ['a']],
    ['after it failed', () => onRunEnded(null, 'error'), ['a']],
    ['when it is done', () => onRunEnded(null, 'done'), []],
  ])('a request that is closed %s: what was attached to it goes with its words', async (_, end, attached) => {
    onTestFinished(forgetStreamRequest);
    keepStreamRequest({ text: RUN.prompt });
    composerCreate(RUN.prompt);
    setFlow({ run: { ...RUN, materialIds: ['a'] } });
    await end();
    await closeCreateOverlay();
    expect(attachments.get().ids).toEqual(attached);
  });

  // The same call twice: the first counts the page and asks nothing, the second brings up an offer
  // that can be declined. The count is kept in localStorage, which outlives the test, so the key
  // is removed.
  it('a guest is offered an account after the second page', () => {
    onTestFinished(() => localStorage.removeItem(GUEST_GEN_SEEN_KEY));
    signIn(true);
    localStorage.setItem(GUEST_GEN_SEEN_KEY, 'none');
    maybeNudgeGuestSignup({ nudgeIfUnder: true });
    expect(signUpAsk.get()).toBeNull();
    maybeNudgeGuestSignup({ nudgeIfUnder: true });
    expect(signUpAsk.get()).toEqual({ reason: 'post-gen', mode: 'signup', mandatory: false });
  });
});
