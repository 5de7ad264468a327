// What each door sends for each kind of thing that people can have made: a wrong name there has the service make something else.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { routingManifest } from '#shared/device-ai/routing/manifest.ts';
import type { OutputTypeId } from '#shared/page/making/output-types.ts';
import { chatFeature, NO_CHAT } from '../../chat/chat-feature.ts';
import { TargetChips } from '../../chat/composer/target-chips.tsx';
import { conversationTarget, setConversationTarget } from '../../chat/store/conversation-target.ts';
import { ChatView } from '../../chat/view/chat-view.tsx';
import { setDeviceRoutes } from '../../core/ai/ai-routing.ts';
import { takeChatRequest } from '../../core/chat-prefill.ts';
import { kindLabelKey } from '../../core/kinds/kinds.ts';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { isPrivateAi, privateAiAvailable } from '../../core/private-mode/private-ai.ts';
import { session } from '../../core/session/session.ts';
import { HELD_RUN } from '../../core/sign-in/held-work.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { doorKindOf, loggedFlowId, resolveStreamProfile } from '../../create/doors/flow-ids.ts';
import { newMenuRows } from '../../drive/browser/rail/new-menu.tsx';
import type { IntakeResult } from '../../generation/intake/intake-overlay.tsx';
import { motionDoors } from '../../motion/flags.ts';
import { ChatScreen } from '../chat/chat-screen.tsx';
import type { ItemDoors } from '../files/use-item-doors.ts';
import { MOMENT_DOORS } from '../guides/moment-doors.ts';
import { createDoors } from '../rail/sidebar-doors.ts';
import { onIntakeBuild } from './after-asking.ts';
import { Arrivals } from './arrivals.tsx';
import { shapeFor } from './begin-run.ts';
import { onStartCreate } from './chat-create.ts';
import { CreateScreen } from './create-screen.tsx';
import { openSlidesCreate } from './drive-create.ts';
import { cancelIntake } from './end-create-flow.ts';
import { takeUpFeedRun } from './feed-run-door.ts';
import { intake } from './flow/intake.ts';
import { sendRequest } from './panel/send-request.ts';

// With `spy`, the real functions still run unless a test gives them an answer, and their calls are
// recorded. `ChatView` is replaced altogether: it draws nothing, and the chat test reads the props
// that it was given.
vi.mock('../../core/private-mode/private-ai.ts', { spy: true });
vi.mock('./panel/send-request.ts', { spy: true });
vi.mock('../../chat/view/chat-view.tsx', () => ({ ChatView: vi.fn(() => null) }));

/**
 * Links are followed by changing the address of the test page itself, so it is put back after each
 * test.
 */
const START = location.href;
const FROM_CHAT = {
  request: 'A wish',
  title: 'Wish',
  materialIds: [],
  source: 'chat',
  threadId: 'thread123',
} as const;

/** What the drive is asked to make without Vyr. */
let made: string;
/**
 * The flow ids that were posted to the run log, in the order in which they came.
 */
let logged: string[];

beforeEach(() => {
  // No request leaves the browser: each is answered with an empty object. Of those to the run log,
  // the flow id is kept first, which is how a test learns under which name a run was logged.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    if (address.endsWith('/create-flows/events')) logged.push(JSON.parse(body as string).session.flow);
    return Response.json({});
  });
  activeWorkspace.set({ id: 'w', slug: 'ws', name: 'Ws' } as WorkspaceSummary);
  session.set({ user: { id: 'u', displayName: null, email: null, isGuest: false }, authChecked: true });
  motionDoors.set({ slidesVideo: true, explainers: true, areKnown: true });
  installOverlayScreens({ kitPicker: () => null, templates: () => null });
  setDeviceRoutes({ manifest: routingManifest, deviceModelReady: true });
  // The service is the starting point. A test for Private Mode switches over at its own start,
  // before it builds or renders anything.
  keepAiHere(false);
  // Also gives `made` and `logged` their first values, as they are declared without one.
  forget();
});
afterEach(() => {
  forget();
  history.replaceState(null, '', START);
  vi.unstubAllGlobals();
});

/**
 * The two functions and the chat's store have to agree, since doors may ask either. All three are
 * switched together, in both directions, so that nothing of an earlier row is left.
 */
function keepAiHere(isPrivate: boolean): void {
  vi.mocked(privateAiAvailable).mockReturnValue(isPrivate);
  vi.mocked(isPrivateAi).mockReturnValue(isPrivate);
  chatFeature.set({ ...NO_CHAT, on: isPrivate, usable: isPrivate });
}

/**
 * Empties every place that `whatIsSent` looks at, so that one door's result is never taken for the
 * next one's. The notes are reset last: what cancelling the questions reports at once is thrown
 * away with them.
 */
function forget(): void {
  cancelIntake();
  takeChatRequest();
  openOverlays.set(new Map());
  sessionStorage.clear();
  [made, logged] = ['', []];
}

/** Presses one door after the other. */
async function pressed(doors: Iterable<[name: string, press: () => unknown]>): Promise<string[]> {
  // The doors share their stores, so they are pressed strictly in turn: press, read what came of
  // it, forget. A press that answers a promise is waited for, and one that answers nothing passes
  // through `await` just as well.
  const all: string[] = [];
  for (const [name, press] of doors) {
    await press();
    all.push(`${name}: ${await sent()}`);
    forget();
  }
  return all;
}

/** In a few words: where the request goes, and as what. What the run log has of it once the person leaves its questions. */
async function sent(): Promise<string> {
  // Asks again until there is something to tell, as a door may need a moment. An empty string
  // means "nothing yet"; a door that never sends anything fails here by running out of time.
  const said = await vi.waitUntil(whatIsSent);
  // Only questions have a prompt in `intake`. For everything else the words are complete, and no
  // log entry is waited for.
  if (intake.get().prompt === null) return said;
  // Leaving the questions is what brings the run log its entry. The first one counts: "questions
  // video" becomes "questions video, logged as video-ai".
  cancelIntake();
  return `${said}, logged as ${await vi.waitUntil(() => logged[0])}`;
}

/**
 * The order matters for the chat, which comes last because looking there takes the request away.
 * Nothing is lost by asking repeatedly: whenever there is a request, the answer contains at least
 * "chat", and that ends the waiting.
 */
function whatIsSent(): string {
  if (made) return `a blank ${made}`;
  const { prompt, visualFormat, contentIntent, imageSubtype } = intake.get();
  // Compared with null and not merely tested, because questions may be open with an empty prompt.
  if (prompt !== null) return words('questions', visualFormat, contentIntent, imageSubtype);
  // Only the first open screen is told; `forget` has closed those of the doors before.
  const [opened] = openOverlays.get();
  if (opened) return words(opened[0], ...aboutOf(opened[1]));
  const chat = takeChatRequest();
  return chat ? words('chat', chat.target?.kind, chat.target?.mode, chat.text && `“${chat.text}”`) : '';
}

/**
 * Works for whatever a screen was opened with, as fields that it lacks drop out in `words`. `{
 * visualFormat: 'document', cowrites: true }` under `aiFolder` reads "aiFolder document cowrites".
 */
function aboutOf(opened: unknown): unknown[] {
  const { kind, visualFormat, cowrites, request } = opened as Record<string, unknown>;
  return [kind, visualFormat, cowrites && 'cowrites', request && `“${request}”`];
}

/**
 * Leaves out undefined, false and empty parts, so that no double spaces appear: `words('chat',
 * 'doc', undefined, '')` is "chat doc".
 */
const words = (...all: unknown[]): string => all.filter(Boolean).join(' ');

/**
 * These rows use no AI, so both lists below end with the same three.
 */
const BY_HAND = ['new-templates: a blank template', 'new-folder: a blank folder', 'new-upload: a blank upload'];

// The expected lines are complete and in menu order. In Private Mode, `explainer-ai` is missing
// because the menu then has no such row. In the lines of the chat, the kind is followed by the
// mode: "chat presentation build".
test.each([
  [
    'the service',
    [
      'doc-blank: a blank page',
      'doc-ai: aiFolder document',
      'doc-cowrite: aiFolder document cowrites',
      'doc-template: kitPicker doc-template',
      'deck-blank: a blank deck',
      'deck-ai: aiFolder presentation',
      'deck-cowrite: aiFolder presentation cowrites',
      'deck-template: kitPicker deck-template',
      'sheet-blank: a blank sheet',
      'sheet-ai: aiFolder spreadsheet',
      'new-webpage: aiFolder webpage',
      'new-form: aiFolder form',
      'new-images: aiFolder image',
      'new-audio: audioProject',
      'explainer-ai: questions video, logged as video-ai',
      'video-slides: videoFromFiles create',
      ...BY_HAND,
    ],
  ],
  [
    'Private Mode',
    [
      'doc-blank: a blank page',
      'doc-ai: chat doc',
      'doc-cowrite: chat doc cowrite',
      'doc-template: kitPicker doc-template',
      'deck-blank: a blank deck',
      'deck-ai: chat presentation build',
      'deck-cowrite: chat presentation cowrite',
      'deck-template: kitPicker deck-template',
      'sheet-blank: a blank sheet',
      'sheet-ai: chat sheet',
      'new-webpage: chat webpage',
      'new-form: chat form',
      'new-images: chat image',
      'new-audio: audioProject',
      'video-slides: videoFromFiles create',
      ...BY_HAND,
    ],
  ],
])('with %s, the New menu', async (where, expected) => {
  keepAiHere(where === 'Private Mode');
  // Stands in for the drive: nothing is created, only the kind is noted, and `whatIsSent` turns
  // "deck" into "a blank deck".
  const make = (kind: string) => {
    made = kind;
  };
  // The cast covers for the rest of `ItemDoors`; a door that reaches for another member would fail
  // here.
  const doors = createDoors('ws/A', { make, makesSheets: true } as unknown as ItemDoors);
  // Flattens the menu. A row with a submenu is replaced by the rows inside it, at any depth, and
  // one that can't be chosen is dropped.
  const ways = (rows: DriveMenuItem[]): DriveMenuItem[] =>
    rows.flatMap((row) => (row.submenu ? ways(row.submenu) : row.onSelect ? row : []));
  // `String` takes the place of the translation, so labels are simply their keys. The ids alone
  // are compared.
  const rows = ways(newMenuRows({ ...doors, canCreateHere: true, aiBusy: false }, String));
  expect(await pressed(rows.map(({ id, onSelect }) => [id!, onSelect!]))).toEqual(expected);
});

// "anything" is the view with no kind chosen. In Private Mode an infographic goes out as an image,
// and what it is moves into the text: "infographic: A wish".
test.each([
  [
    'the service',
    [
      'anything: questions, logged as ai-create',
      'document: questions document, logged as doc-ai',
      'presentation: questions presentation, logged as deck-ai',
      'sheet: questions spreadsheet, logged as sheet-ai',
      'webpage: questions webpage, logged as webpage-ai',
      'form: questions form, logged as form-ai',
      'image: questions images, logged as image-ai',
      'explainer: questions video, logged as video-ai',
      'infographic: questions images infographic, logged as infographic-ai',
      'audio: audioProject “A wish”',
    ],
  ],
  [
    'Private Mode',
    [
      'anything: chat “A wish”',
      'document: chat doc “A wish”',
      'presentation: chat presentation build “A wish”',
      'sheet: chat sheet “A wish”',
      'webpage: chat webpage “A wish”',
      'form: chat form “A wish”',
      'image: chat image “A wish”',
      'audio: chat audio “A wish”',
      'infographic: chat image “infographic: A wish”',
    ],
  ],
])('with %s, the create view', async (where, expected) => {
  keepAiHere(where === 'Private Mode');
  const chip = 'home-also-';
  // Rendered once just to learn which chips there are, before any of them is pressed. A chip that
  // is added or removed therefore changes the result, and the list above has to follow.
  const first = await render(<CreateScreen />);
  const chips = [...first.container.querySelectorAll<HTMLElement>(`[data-testid^="${chip}"]`)];
  // What follows the prefix is the kind: `home-also-sheet` gives "sheet".
  const kinds = chips.map(({ dataset }) => dataset.testid!.slice(chip.length));
  await first.unmount();
  // Each kind gets a view of its own, so that no chosen chip or written text carries over to the
  // next.
  const ask = async (kind: string) => {
    const screen = await render(<CreateScreen />);
    if (kind !== 'anything') await screen.getByTestId(chip + kind).click();
    await screen.getByRole('textbox').fill('A wish');
    await screen.getByTestId('request-send').click();
    await screen.unmount();
  };
  expect(await pressed(['anything', ...kinds].map((kind) => [kind, () => ask(kind)]))).toEqual(expected);
});

// The two lists name things differently: the kinds say "document" and "explainer" where the ideas
// say "doc" and "video". There are no ideas for forms. In Private Mode the explainer moves behind
// audio in both.
test.each([
  [
    'the service',
    'document presentation sheet webpage form image explainer audio',
    'doc presentation sheet webpage image video audio',
  ],
  [
    'Private Mode',
    'document presentation sheet webpage form image audio explainer',
    'doc presentation sheet webpage image audio video',
  ],
])('with %s, the chat offers %s, and begins with ideas for %s', async (where, offered, begun) => {
  keepAiHere(where === 'Private Mode');
  await render(<ChatScreen />);
  // The last call holds the props of the latest render, when earlier ones may have been made with
  // other values.
  const { kinds, makes } = vi.mocked(ChatView).mock.lastCall![0];
  expect([kinds.join(' '), makes.join(' ')]).toEqual([offered, begun]);
});

// The left name is the kind in the menu, the right one what the conversation stores as its target.
// They differ for "document" and "explainer".
test.each([
  ['document', 'doc'],
  ['presentation', 'presentation'],
  ['sheet', 'sheet'],
  ['webpage', 'webpage'],
  ['form', 'form'],
  ['image', 'image'],
  ['explainer', 'video'],
  ['audio', 'audio'],
] as const)('a conversation for which %s was chosen makes: %s', async (kind, expected) => {
  await render(<TargetChips slug="ws" kinds={[kind]} onChange={() => {}} />);
  // The target lives outside the component, so the choice of the row before would otherwise still
  // stand and could let this one pass.
  setConversationTarget(null);
  await page.getByTestId('chat-kind').click();
  await page.getByTestId(`menu-kind-${kind}`).click();
  expect(conversationTarget()?.kind).toBe(expected);
  // The chip's title has to name the same kind as the menu; capitals are allowed to differ.
  const shown = page.getByTestId('chat-target').element().getAttribute('title');
  expect(shown?.toLowerCase()).toBe(t(kindLabelKey(kind)).toLowerCase());
});

test('what a conversation has built', async () => {
  // Answers a function, so that building the list starts nothing and `pressed` decides when each
  // one runs.
  const build = (outputType: OutputTypeId, intent?: 'form') => () =>
    onStartCreate({ ...FROM_CHAT, outputType, intent });
  // A form has no output type of its own: it is a webpage with the intent "form", and is added
  // separately for that reason.
  const doors: [string, () => void][] = [
    ...(['doc', 'presentation', 'sheet', 'webpage', 'image', 'video'] as const).map(
      (type): [string, () => void] => [type, build(type)],
    ),
    ['form', build('webpage', 'form')],
  ];
  expect(await pressed(doors)).toEqual([
    'doc: questions document, logged as doc-ai',
    'presentation: questions presentation, logged as deck-ai',
    'sheet: questions spreadsheet, logged as sheet-ai',
    'webpage: questions webpage, logged as webpage-ai',
    'image: questions images, logged as image-ai',
    'video: questions video, logged as video-ai',
    'form: questions form, logged as form-ai',
  ]);
});

// The format has to survive the questions. The answers given below contain none, so the expected
// one can only come from what the conversation began with.
test.each<[OutputTypeId, 'form' | undefined, string]>([
  ['doc', undefined, 'document'],
  ['sheet', undefined, 'spreadsheet'],
  ['webpage', 'form', 'form'],
])(
  'a %s (%s) of a conversation is still one when its questions are answered',
  async (outputType, intent, format) => {
    // Just this one call is answered without running the real function; the spy still records it.
    vi.mocked(sendRequest).mockResolvedValueOnce(true);
    onStartCreate({ ...FROM_CHAT, outputType, intent });
    // The questions have to be there before they are answered, and they may appear a moment after
    // the start.
    await expect.poll(() => intake.get().prompt).toBe('A wish');
    await onIntakeBuild({ aiPrompt: 'A wish', intake: null } as IntakeResult);
    // The first argument of the last call is the request. A webpage with the intent "form" must
    // arrive as "form" and not as "webpage".
    expect(vi.mocked(sendRequest).mock.lastCall?.[0].visualFormat).toBe(format);
  },
);

test.each([
  [
    'the service',
    [
      'doc-ai: aiFolder document',
      'deck-ai: aiFolder presentation',
      'sheet-ai: aiFolder spreadsheet',
      'webpage-ai: aiFolder webpage',
      'form-ai: aiFolder form',
      'images-ai: aiFolder image',
      'infographic-ai: aiFolder infographic',
      'video-ai: questions video, logged as video-ai',
      'audio-ai: audioProject',
    ],
  ],
  [
    'Private Mode',
    [
      'doc-ai: chat doc',
      'deck-ai: chat presentation build',
      'sheet-ai: chat sheet',
      'webpage-ai: chat webpage',
      'form-ai: chat form',
      'images-ai: chat image',
      'infographic-ai: chat image “infographic:”',
      'audio-ai: audioProject',
    ],
  ],
])('with %s, a link that names a door', async (where, expected) => {
  keepAiHere(where === 'Private Mode');
  // The address is set before `Arrivals` is mounted, which then finds the door's name in it. Being
  // relative, it changes the query and keeps the path.
  const follow = async (door: string) => {
    history.replaceState(null, '', `?create=${door}`);
    await (await render(<Arrivals />)).unmount();
  };
  // The doors are read from the expected lines themselves, up to the colon: "doc-ai: chat doc"
  // gives `doc-ai`. A door without a line is therefore not tried, and "video-ai" is not followed
  // in Private Mode.
  const doors = expected.map((line) => line.split(':')[0]!);
  expect(await pressed(doors.map((door) => [door, () => follow(door)]))).toEqual(expected);
});

test('what comes from the public feed, and the doors beside news', async () => {
  // Without a kind, `JSON.stringify` leaves the field out, so the held run consists of the prompt
  // alone. It is stored anew for each door, because `forget` clears the session's storage in
  // between.
  const arrive = (kind?: string) => () => {
    sessionStorage.setItem(HELD_RUN, JSON.stringify({ prompt: 'A wish', kind }));
    takeUpFeedRun();
  };
  const doors: [string, () => void][] = [
    ['a request', arrive()],
    ['a film', arrive('video')],
    ['news of slides', () => openSlidesCreate('Tides')],
    ['news of films', () => MOMENT_DOORS.openVideoCreate()],
    ['news of pictures', () => MOMENT_DOORS.newImage('A boat')],
  ];
  expect(await pressed(doors)).toEqual([
    'a request: questions, logged as ai-create',
    'a film: questions video, logged as video-ai',
    'news of slides: aiFolder presentation',
    'news of films: questions video, logged as video-ai',
    'news of pictures: aiFolder image',
  ]);
});

// Asks the naming functions directly, with no panel on screen. No format at all is a case of its
// own and gives `ai-create`. The format "image" is singular here, while the questions above say
// "images".
test.each([
  [undefined, 'ai-create'],
  ['document', 'doc-ai'],
  ['presentation', 'deck-ai'],
  ['spreadsheet', 'sheet-ai'],
  ['webpage', 'webpage-ai'],
  ['form', 'form-ai'],
  ['image', 'image-ai'],
  ['infographic', 'infographic-ai'],
  ['video', 'video-ai'],
])('%s, asked for in Vyr’s panel, is logged as %s', (format, flow) => {
  const shape = shapeFor(format);
  expect(loggedFlowId(resolveStreamProfile(shape), doorKindOf(shape))).toBe(flow);
});
