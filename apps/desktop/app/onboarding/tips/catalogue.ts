// The tips: each shows one thing that a person hasn't used yet, at the place where it is, and leads there.
import type { DiscoveredFeature } from '../../core/engagement/feature-used.ts';
import type { CoachKey } from '../coach/coach-ids.ts';
import { type Known, NEW_ACCOUNT_WINDOW_MS, type OthersOnPage } from './facts.ts';
import type { TipKey } from './tip.ts';

export type TipPlace = 'editor' | 'home' | 'image-viewer';

/** What can be done where the person is. */
export type TipOffer =
  'share' | 'comments' | 'page-change' | 'chat' | 'explainer' | 'images' | 'openSpotEdit' | 'studioShowMe';

export interface TipContext {
  place: TipPlace | null;
  /** In milliseconds since the epoch, as is the time of the last tip. */
  now: number;
  lastTipAt: number | null;
  gapMs: number;
  used: ReadonlySet<string>;
  account: { seenAnnouncements: readonly string[]; ageMs: number | null };
  minAgeOverrideMs?: number;
  offers: ReadonlySet<TipOffer>;
  editor: {
    others: OthersOnPage;
    /** Something in the page can be pointed at. */
    isPointable: boolean;
    openForMs: number;
  };
  sharesAlready: Known;
  madeOne: Known;
}

export type TipAction =
  | { kind: 'open-share' | 'open-comments' | 'open-chat' }
  | { kind: 'new-image'; seedKey: string }
  /** `vars` are keys of texts, too. */
  | { kind: 'spotlight'; bodyKey: string; vars: Readonly<Record<string, string>>; openComments?: true }
  | { kind: 'capability'; cap: TipCapability };

export type TipCapability = 'openSpotEdit' | 'studioShowMe' | 'openExplainer';

export interface TipDef {
  key: TipKey;
  /** "jit": a guide to what the person is about to do. */
  lane: 'nudge' | 'jit';
  coach: CoachKey;
  /** Announcements that have shown the same. */
  coveredBy?: readonly string[];
  minAccountAgeMs: number;
  /** Its moment comes so seldom that it doesn't wait for others. */
  rare?: true;
  /** The `data-guide` name of the control that it points at. */
  anchor: string;
  /** It is there at all. */
  available(context: TipContext): boolean;
  relevant(context: TipContext): Known;
  moment(context: TipContext): boolean;
  usedBy: readonly DiscoveredFeature[];
  /** Keys of texts: either a body, or the steps of a guide. */
  copy: { titleKey: string; bodyKey?: string; stepKeys?: readonly string[]; tryKey: string };
  action: TipAction;
  phoneAction?: TipAction;
}

const MINUTE_MS = 60_000;
const always = (): true => true;

export const TIPS: Readonly<Partial<Record<TipKey, TipDef>>> = {
  together: {
    key: 'together',
    lane: 'nudge',
    coach: 'tip-together',
    minAccountAgeMs: 0,
    rare: true,
    anchor: 'comments',
    available: ({ offers }) => offers.has('comments'),
    relevant: ({ editor }) => editor.others.count > 0,
    moment: always,
    usedBy: [],
    copy: { titleKey: 'tips.together.title', bodyKey: 'tips.together.body', tryKey: 'tips.together.try' },
    action: { kind: 'spotlight', bodyKey: 'tips.together.spotlight', vars: {}, openComments: true },
    phoneAction: { kind: 'open-comments' },
  },
  'video-edit': {
    key: 'video-edit',
    lane: 'jit',
    coach: 'tip-video-edit',
    minAccountAgeMs: 0,
    rare: true,
    anchor: 'video-words',
    available: ({ offers }) => offers.has('studioShowMe'),
    relevant: always,
    moment: always,
    usedBy: ['video-edit'],
    copy: {
      titleKey: 'tips.videoEdit.title',
      stepKeys: ['tips.videoEdit.step1', 'tips.videoEdit.step2', 'tips.videoEdit.step3'],
      tryKey: 'tips.videoEdit.try',
    },
    action: { kind: 'capability', cap: 'studioShowMe' },
  },
  'ai-edit': {
    key: 'ai-edit',
    lane: 'nudge',
    coach: 'tip-ai-edit',
    minAccountAgeMs: NEW_ACCOUNT_WINDOW_MS,
    anchor: 'ask-vyr',
    available: ({ offers, editor }) => offers.has('page-change') && editor.isPointable,
    relevant: always,
    moment: ({ editor }) => editor.openForMs >= MINUTE_MS,
    usedBy: [],
    copy: { titleKey: 'tips.aiEdit.title', bodyKey: 'tips.aiEdit.body', tryKey: 'tips.aiEdit.try' },
    action: { kind: 'spotlight', bodyKey: 'tips.aiEdit.spotlight', vars: { ask: 'pageChange.short' } },
  },
  invite: {
    key: 'invite',
    lane: 'nudge',
    coach: 'tip-invite',
    minAccountAgeMs: NEW_ACCOUNT_WINDOW_MS,
    anchor: 'share',
    available: ({ offers }) => offers.has('share'),
    relevant: ({ sharesAlready }) => (sharesAlready === 'unknown' ? 'unknown' : !sharesAlready),
    // Before that, there is little to show to anybody.
    moment: ({ editor }) => editor.openForMs >= 3 * MINUTE_MS,
    usedBy: ['share'],
    copy: { titleKey: 'tips.invite.title', bodyKey: 'tips.invite.body', tryKey: 'tips.invite.try' },
    action: { kind: 'open-share' },
  },
  explainer: {
    key: 'explainer',
    lane: 'nudge',
    coach: 'tip-explainer',
    coveredBy: ['news:video'],
    minAccountAgeMs: NEW_ACCOUNT_WINDOW_MS,
    anchor: 'create',
    available: ({ offers }) => offers.has('explainer'),
    relevant: ({ madeOne }) => (madeOne === 'unknown' ? 'unknown' : !madeOne),
    moment: always,
    usedBy: ['explainer'],
    copy: { titleKey: 'tips.explainer.title', bodyKey: 'tips.explainer.body', tryKey: 'tips.explainer.try' },
    action: { kind: 'capability', cap: 'openExplainer' },
  },
  chat: {
    key: 'chat',
    lane: 'nudge',
    coach: 'tip-chat',
    coveredBy: ['news:chat'],
    minAccountAgeMs: NEW_ACCOUNT_WINDOW_MS,
    anchor: 'chat',
    available: ({ offers }) => offers.has('chat'),
    relevant: always,
    moment: always,
    usedBy: ['chat'],
    copy: { titleKey: 'tips.chat.title', bodyKey: 'tips.chat.body', tryKey: 'tips.chat.try' },
    action: { kind: 'open-chat' },
  },
  images: {
    key: 'images',
    lane: 'nudge',
    coach: 'tip-images',
    minAccountAgeMs: NEW_ACCOUNT_WINDOW_MS,
    anchor: 'create',
    available: ({ offers }) => offers.has('images'),
    relevant: always,
    moment: always,
    usedBy: ['images'],
    copy: { titleKey: 'tips.images.title', bodyKey: 'tips.images.body', tryKey: 'tips.images.try' },
    action: { kind: 'new-image', seedKey: 'tips.images.seed' },
  },
  'spot-edit': {
    key: 'spot-edit',
    lane: 'nudge',
    coach: 'tip-spot-edit',
    minAccountAgeMs: 0,
    anchor: 'edit-picture',
    available: ({ offers }) => offers.has('openSpotEdit'),
    relevant: always,
    moment: always,
    usedBy: ['images'],
    copy: { titleKey: 'tips.spotEdit.title', bodyKey: 'tips.spotEdit.body', tryKey: 'tips.spotEdit.try' },
    action: { kind: 'capability', cap: 'openSpotEdit' },
  },
};

/** Those that are tried at each place, the first ones first. */
export const TIP_ORDER: Readonly<Record<TipPlace, readonly TipKey[]>> = {
  editor: ['together', 'video-edit', 'ai-edit', 'invite'],
  home: ['explainer', 'chat', 'images'],
  'image-viewer': ['spot-edit'],
};
