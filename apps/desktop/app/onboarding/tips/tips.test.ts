// Which tip comes where, what is known of a person for it, and what is remembered of those that have come.
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { getTipFacts, onTipFacts, publishTipFacts } from '../../core/engagement/tip-facts.ts';
import type { CoachKey } from '../coach/coach-ids.ts';
import { TIP_ORDER, TIPS, type TipContext, type TipDef, type TipOffer } from './catalogue.ts';
import { isNewAccount, type Known, othersOnPage, sharesAlready } from './facts.ts';
import { pickTip, tipPlaceOf, tipTitle } from './pick.ts';
import { tipEventProps } from './tip-event.ts';
import { writeTipUsed } from './used-features.ts';

const DAY = 24 * 3600_000;
/**
 * The plain home screen. Each row below changes only what it is about.
 */
const SCREEN = { previewOrSource: false, viewerIsImage: false, editorOnScreen: false, homeVisible: true };

// Shows what wins: preview or source rules out a place even with home visible, and an open image
// goes before the editor behind it. With none of them on the screen there is no place.
test.each([
  [{}, 'home'],
  [{ route: '/Settings/account' }, null],
  [{ route: '/pub/ada/garden' }, null],
  [{ previewOrSource: true }, null],
  [{ viewerIsImage: true, editorOnScreen: true }, 'image-viewer'],
  [{ editorOnScreen: true }, 'editor'],
  [{ homeVisible: false }, null],
])('%o is %s', (screen, place) => {
  expect(tipPlaceOf({ ...SCREEN, ...screen })).toBe(place);
});

const OFFERS: TipOffer[] = ['share', 'comments', 'page-change', 'chat', 'explainer', 'images', 'studioShowMe'];
/**
 * A person for whom nearly everything is open: all offers there, nothing used, no tip before, an
 * account of 90 days and one other person on the page. The rows below close one door or another.
 */
const CONTEXT: TipContext = {
  place: 'editor',
  now: 100 * DAY,
  lastTipAt: null,
  gapMs: 3 * DAY,
  used: new Set(),
  account: { seenAnnouncements: [], ageMs: 90 * DAY },
  offers: new Set(OFFERS),
  editor: { others: { count: 1, firstName: 'Ben', ids: ['ben'] }, isPointable: true, openForMs: DAY },
  sharesAlready: false,
  madeOne: false,
};
/**
 * The same editor with nobody else in it, which takes `together` out of the choice.
 */
const ALONE = { ...CONTEXT.editor, others: othersOnPage([], 'ada') };
const without = (...gone: TipOffer[]) => new Set(OFFERS.filter((offer) => !gone.includes(offer)));

/** "waits on" a tip, or its key alone where it comes. */
function picked(
  change: Partial<TipContext>,
  seen: Partial<Record<CoachKey, Known>> = {},
  lane?: 'jit',
): string {
  // A tip that a row doesn't mention counts as known to be unseen. That differs from `unknown`,
  // which can make the choice wait.
  const pick = pickTip(TIPS, TIP_ORDER, { ...CONTEXT, ...change }, (key) => seen[key] ?? false, lane);
  if (pick.verdict === 'pick') return pick.def.key;
  return pick.verdict === 'wait' ? `waits on ${pick.key}` : 'none';
}

// Each row holds a label, the expected answer and the arguments for `picked`. Two kinds of not
// knowing behave differently. If it isn't known whether `video-edit` was seen, the choice waits on
// it, though `ai-edit` could come. If `madeOne` isn't known, `chat` goes ahead, and `explainer` is
// waited for only once `chat` and `images` are gone. The gap is three days, so a tip ten seconds
// ago holds back the common ones, but not `together`. An age of null doesn't count as a new
// account.
test.each<[string, string, Parameters<typeof picked>]>([
  ['the first of its place', 'together', [{}]],
  ['nobody else is here', 'video-edit', [{ editor: ALONE }]],
  ['nowhere', 'none', [{ place: null }]],
  [
    'not known whether it was seen',
    'waits on video-edit',
    [{ editor: ALONE }, { 'tip-video-edit': 'unknown' }],
  ],
  ['seen', 'ai-edit', [{ editor: ALONE }, { 'tip-video-edit': true }]],
  ['only guides', 'video-edit', [{}, {}, 'jit']],
  ['soon after another, only what is rare', 'together', [{ lastTipAt: CONTEXT.now - 10_000 }]],
  [
    'soon after another, nothing else',
    'none',
    [{ lastTipAt: CONTEXT.now - 10_000, editor: ALONE, offers: without('studioShowMe') }],
  ],
  [
    'used already',
    'none',
    [{ editor: ALONE, offers: without('studioShowMe', 'page-change'), used: new Set(['share']) }],
  ],
  ['a later one doesn’t wait for what isn’t known', 'chat', [{ place: 'home', madeOne: 'unknown' }]],
  [
    'nothing else to show',
    'waits on explainer',
    [{ place: 'home', madeOne: 'unknown', offers: without('chat', 'images') }],
  ],
  [
    'told by the news',
    'images',
    [{ place: 'home', account: { seenAnnouncements: ['news:chat', 'news:video'], ageMs: null } }],
  ],
  ['a new account', 'none', [{ place: 'home', account: { seenAnnouncements: [], ageMs: DAY - 1 } }]],
  [
    'a new account, looked at on purpose',
    'explainer',
    [{ place: 'home', minAgeOverrideMs: 0, account: { seenAnnouncements: [], ageMs: 5 } }],
  ],
])('%s: %s', (_, expected, given) => {
  expect(picked(...given)).toBe(expected);
});

// Ada is looking, so she is left out, and Cleo's two entries make one person. Ben makes it two,
// and the count is passed as text. `qa_7` isn't taken for a first name, so that title names
// nobody.
test('others on the page are counted once, and never the person', () => {
  const there = [
    { userId: 'ada', displayName: 'Ada' },
    { userId: 'cleo', displayName: 'Cleo Marsh' },
    { userId: 'cleo', displayName: 'Cleo' },
  ];
  const title = (present: typeof there) => {
    const editor = { ...CONTEXT.editor, others: othersOnPage(present, 'ada') };
    const { key, params } = tipTitle(TIPS.together!, { editor });
    return [key, params];
  };
  expect(title(there)).toEqual(['tips.together.title', { name: 'Cleo' }]);
  expect(title([...there, { userId: 'ben', displayName: 'Ben' }])).toEqual([
    'tips.together.titleMany',
    { count: '2' },
  ]);
  expect(title([{ userId: 'x', displayName: 'qa_7' }])[0]).toBe('tips.together.titleSomeone');
});

// A single yes is enough, even where other sources are still null. A no needs all of them: with
// one null and no yes, the answer is `unknown`. A personal group or a page owned by somebody else
// isn't a yes.
test('whether somebody works with others', () => {
  const team = { kind: 'STANDARD', memberCount: 2 };
  const own = { isOwner: true, hasOtherMembers: true };
  expect(sharesAlready(null, [own], null)).toBe(true);
  expect(sharesAlready([team], [], 0)).toBe(true);
  expect(sharesAlready([{ ...team, kind: 'PERSONAL' }], [{ ...own, isOwner: false }], 0)).toBe(false);
  expect(sharesAlready(null, [], 0)).toBe('unknown');
  expect(sharesAlready([], [], null)).toBe('unknown');
});

test('what is counted of a tip', () => {
  const event = { action: 'try', tip: 'chat', place: 'home', variant: 'docked' } as const;
  expect(tipEventProps(event)).toEqual(event);
  // 12,000 ms are 2.4 steps of five seconds and are cut to 2, while 3.6 is rounded to 4. Further
  // down, 80 steps and a count of 42 both end at 9.
  expect(tipEventProps({ ...event, method: 'key', dwellMs: 12_000, nth: 3.6 })).toMatchObject({
    dwell: 2,
    nth: 4,
  });
  expect(tipEventProps({ ...event, dwellMs: 400_000, nth: 42 })).toMatchObject({ dwell: 9, nth: 9 });
  // The account dates from the epoch, so the second argument is also its age: one millisecond
  // short of a day is new, a full day isn't. Without a date it doesn't count as new.
  expect([isNewAccount(null, 5), isNewAccount('1970-01-01', DAY - 1), isNewAccount('1970-01-01', DAY)]).toEqual(
    [false, true, false],
  );
  // The 7 is no feature name and is dropped when the list is written again; `chat` stays.
  expect(JSON.parse(writeTipUsed('{"ada":["chat",7]}', 'ada', 'share'))).toEqual({ ada: ['chat', 'share'] });
});

test('whoever listens hears once of several screens, and again when one has closed', async () => {
  const hear = vi.fn();
  const end = onTipFacts(hear);
  const withdraw = publishTipFacts('image-viewer', { openSpotEdit() {} });
  const newer = { openSpotEdit() {} };
  publishTipFacts('image-viewer', newer);
  // Withdraws the older screen after a newer one has taken the same name. The newer facts must
  // survive that, and the three changes together reach the listener as one call.
  withdraw();
  await vi.waitFor(() => expect(hear).toHaveBeenCalledTimes(1));
  expect(getTipFacts()['image-viewer']).toBe(newer);
  end();
});

describe('a tip that is shown', () => {
  const ADA = { id: 'ada', displayName: 'Ada', email: null, seenAnnouncements: [] };
  const stores = { local: new Map<string, string>(), tab: new Map<string, string>() };
  // Behaves like the browser's storage where it matters here: a name that isn't there gives null,
  // not undefined.
  const storageOver = (kept: Map<string, string>) => ({
    getItem: (name: string) => kept.get(name) ?? null,
    setItem: (name: string, value: string) => void kept.set(name, value),
    removeItem: (name: string) => void kept.delete(name),
  });

  beforeEach(() => {
    // `shown-tip.ts` and `slots.ts` keep their state in module variables, such as the number of
    // showings and the slot held in memory. Without fresh modules, one test would start with the
    // tips of another. This is also why they are imported inside `shown`, not at the top.
    vi.resetModules();
    vi.useFakeTimers({ now: 1_000_000 });
    for (const kept of Object.values(stores)) kept.clear();
    vi.stubGlobal('localStorage', storageOver(stores.local));
    vi.stubGlobal('sessionStorage', storageOver(stores.tab));
    // `lookAtTip` reads `visibilityState` to decide whether time counts as reading.
    vi.stubGlobal('document', { visibilityState: 'visible' });
    vi.stubGlobal('fetch', async () => Response.json({}));
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  // Shows a tip and returns the handles for the rest of the test. The parts that share state are
  // imported after the same reset, so the slots read here are those that `showTip` has claimed.
  async function shown(def: TipDef = TIPS.chat!) {
    const tip = await import('./shown-tip.ts');
    const { claimedKey, jitClaimedKey } = await import('./slots.ts');
    const show = () => {
      const facts = { def, place: 'home', title: { key: '' }, variant: 'docked', user: ADA, isPreview: false };
      return tip.showTip(facts as never, Date.now());
    };
    // Timers run first, so a tip that is due to go has gone before the look. The whole stretch
    // reaches the dwell as one tick.
    const pass = (ms: number) => {
      vi.advanceTimersByTime(ms);
      tip.lookAtTip(Date.now(), false);
    };
    const isSeen = () => (stores.local.get('lx_coach_seen') ?? '').includes(def.coach);
    expect(show()).toBe(true);
    // The tip's slot first, then the guide's, both as Ada would find them.
    return { ...tip, show, pass, isSeen, slots: () => [claimedKey('ada'), jitClaimedKey('ada')] };
  }

  test('counts as seen once it could be read; what flashed by may come again, once', async () => {
    const { leaveTip, show, pass, isSeen, slots } = await shown();
    pass(1000);
    leaveTip('left');
    // First showing: one second isn't enough to count as seen, and 1 is below the two tries, so
    // the slot is freed.
    expect([isSeen(), slots()]).toEqual([false, [null, null]]);
    // The old tip stays in the store until its 180 ms are over, and `showTip` refuses while one is
    // there.
    pass(180);
    show();
    pass(1000);
    leaveTip('left');
    // Second showing: the count is now 2, so the slot is kept although the tip was never read. The
    // guide slot stays empty, since `claim` fills it only for the `jit` lane.
    expect([isSeen(), slots()]).toEqual([false, ['chat', null]]);
    pass(180);
    show();
    pass(3000);
    expect(isSeen()).toBe(true);
    expect(stores.local.get('lx_tip_last')).toContain(String(Date.now()));
  });

  test('leaves once, and its button does its work when it has gone', async () => {
    const { leaveTip, pass, isSeen, slots } = await shown(TIPS['video-edit']);
    const then = vi.fn();
    leaveTip('try', 'press', then);
    leaveTip('close', 'button', () => expect.unreachable());
    // Pressing the button counts as having seen it, even with no time passed. This tip is in the
    // `jit` lane and holds both slots, which are kept once it is seen.
    expect([isSeen(), slots()]).toEqual([true, ['video-edit', 'video-edit']]);
    // One millisecond before the end nothing has run yet; the next one sets it off. The callback
    // of the second `leaveTip` is dropped, as the tip was already leaving.
    pass(179);
    expect(then).not.toHaveBeenCalled();
    pass(1);
    expect(then).toHaveBeenCalledOnce();
  });

  test('goes when the person uses what it speaks of', async () => {
    const { shownTip, pass, isSeen } = await shown();
    const { hearUsed } = await import('./hear-used.ts');
    const { usedFeatures } = await import('./used-features.ts');
    const here = { user: ADA, place: 'home', variant: 'docked' } as const;
    // Using another feature is remembered but leaves the tip where it is.
    hearUsed({ feature: 'images' }, here);
    expect(shownTip.get()?.leaving).toBeUndefined();
    // With `seenOnly` the tip goes and counts as seen, yet `chat` isn't added to the used
    // features.
    hearUsed({ feature: 'chat', seenOnly: true }, here);
    expect([shownTip.get()?.leaving, isSeen(), [...usedFeatures('ada')]]).toEqual(['sink', true, ['images']]);
    pass(180);
    expect(shownTip.get()).toBeNull();
  });

  test('whether they have made a video is asked once at a time, and a yes is kept', async () => {
    const { fetchMadeOne } = await import('./made-one.ts');
    const answers = [
      { enabled: false, madeOne: true },
      { enabled: true, madeOne: true },
    ];
    const request = vi.fn(async () => answers.shift()!);
    const ask = () => fetchMadeOne('ada', request);
    // Both calls share one request. Its answer has `enabled` false, so the result is `unknown` in
    // spite of `madeOne`, and it isn't kept.
    expect(await Promise.all([ask(), ask()])).toEqual(['unknown', 'unknown']);
    expect(request).toHaveBeenCalledTimes(1);
    // The first of these asks again and gets a yes; the second is answered from what was kept. The
    // total therefore stays at two requests.
    expect([await ask(), await ask()]).toEqual([true, true]);
    expect(request).toHaveBeenCalledTimes(2);
    expect(stores.local.get('lx_made_video')).toBe('{"ada":true}');
  });
});
