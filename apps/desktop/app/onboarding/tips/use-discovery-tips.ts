// Looks for a quiet moment in which a person can be shown something that they haven't used yet. One in a visit, and days
// apart; only guides, and what seldom happens, come in between.
import { useEffect, useEffectEvent, useMemo, useReducer, useRef } from 'react';
import type { FeatureUsed } from '../../core/engagement/feature-used.ts';
import { getTipFacts, onTipFacts } from '../../core/engagement/tip-facts.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { isPhone } from '../../core/kit/use-phone.ts';
import { FEATURE_USED_EVENT } from '../../core/window-events.ts';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { recentContacts } from '../../publishing/share/contacts.ts';
import { isCoachSeen } from '../coach/seen.ts';
import { findAnchor } from '../find-anchor.ts';
import { isPersonBusy, type MomentFacts, type QuietMomentProps } from '../moment-host.ts';
import { hasJustSpoken, isOthersTurn, ranThisSession, VOICES } from '../session-marks.ts';
import { useChecks } from '../use-checks.ts';
import { TIP_ORDER, TIPS, type TipContext, type TipDef, type TipOffer, type TipPlace } from './catalogue.ts';
import { ageOfAccount, type Known, othersOnPage, sharesAlready } from './facts.ts';
import { hearUsed } from './hear-used.ts';
import { useVideoMadeOne } from './made-one.ts';
import { pickTip, tipPlaceOf, tipTitle } from './pick.ts';
import { readPreview } from './preview.ts';
import { leaveTip, shownTip, showTip } from './shown-tip.ts';
import { claimedKey, jitClaimedKey } from './slots.ts';
import type { TipVariant } from './tip-event.ts';
import { readTipLast, TIP_LAST_KEY } from './tip-last.ts';
import { usedFeatures } from './used-features.ts';

export const TIP_GAP_MS = 3 * 24 * 3600_000;
/** Two in a row have to find the person at rest. */
const CHECKS_MS = 4000;
const PREVIEW_SETTLE_MS = 600;

export function useDiscoveryTips({ facts, doors }: QuietMomentProps): void {
  const { user, filePath, video } = facts;
  const preview = useMemo(readPreview, []);
  const [, lookAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => onTipFacts(lookAgain), []);
  const place = tipPlaceOf({
    route: location.pathname,
    previewOrSource: facts.previewOpen || facts.sourceOpen,
    viewerIsImage: facts.viewerIsImage,
    editorOnScreen: facts.editor !== null || getTipFacts()['video-studio'] !== undefined,
    homeVisible: facts.homeVisible,
  });
  const isSeen = (key: TipDef['coach']): Known => isCoachSeen(user, key);
  const isLeft = (key: keyof typeof TIPS): boolean => isSeen(TIPS[key]!.coach) !== true;
  // On this computer, they are all about what a model does.
  const hasAny = !isLocalContext() || facts.chat || doors.canMake('images');
  const isWaiting =
    hasAny && place !== null && user !== null && !user.isGuest && !preview && TIP_ORDER[place].some(isLeft);
  const asksForVideo = isWaiting && place === 'home' && video && !isLocalContext() && isLeft('explainer');
  const madeOne = useVideoMadeOne(user?.id, asksForVideo);
  const restsAt = useRef<string | null>(null);

  useChecks(
    (now) => {
      if (!user || !place || shownTip.get()) return;
      const here = `${place}|${filePath}`;
      const isCalm =
        !isOthersTurn('tip') &&
        !hasJustSpoken(now) &&
        !isPersonBusy(facts) &&
        !facts.generating &&
        !facts.presenting;
      const wasCalm = restsAt.current === here;
      restsAt.current = isCalm ? here : null;
      if (!isCalm || !wasCalm || jitClaimedKey(user.id)) return;
      const context = contextOf({ facts, doors }, place, madeOne, now);
      const picked = pickTip(TIPS, TIP_ORDER, context, isSeen, claimedKey(user.id) ? 'jit' : undefined);
      if (picked.verdict !== 'pick') return;
      const { def } = picked;
      const title = tipTitle(def, context);
      showTip({ def, place, title, variant: variantOf(def), user, isPreview: false }, now);
    },
    isWaiting,
    CHECKS_MS,
  );

  // What was said of one place isn't true of the next.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page is another place.
  useEffect(() => () => leaveTip('left', 'place'), [place, filePath]);

  const hear = useEffectEvent((event: Event) => {
    const detail = (event as CustomEvent<FeatureUsed | undefined>).detail ?? {};
    hearUsed(detail, { user, place, variant: isPhone() ? 'docked' : 'anchored' });
  });
  useEffect(() => {
    window.addEventListener(FEATURE_USED_EVENT, hear);
    return () => window.removeEventListener(FEATURE_USED_EVENT, hear);
  }, []);

  const showPreview = useEffectEvent(() => {
    if (!preview || !place) return;
    const def = TIPS[preview.key]!;
    const now = Date.now();
    const title = tipTitle(def, contextOf({ facts, doors }, place, madeOne, now));
    // Its control may still be on its way.
    const variant = preview.docked || isPhone() ? 'docked' : 'anchored';
    showTip({ def, place, title, variant, user, isPreview: true, isStill: preview.still }, now);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: where the screen has come to rest.
  useEffect(() => {
    const timer = setTimeout(showPreview, PREVIEW_SETTLE_MS);
    return () => clearTimeout(timer);
  }, [place, filePath]);
}

/** A phone has no room beside a control. */
function variantOf({ anchor }: TipDef): TipVariant {
  return isPhone() || !findAnchor(anchor) ? 'docked' : 'anchored';
}

function contextOf(
  { facts, doors }: QuietMomentProps,
  place: TipPlace,
  madeOne: Known,
  now: number,
): TipContext {
  const { user, editor, openedAt } = facts;
  const workspaces = allWorkspaces.get();
  return {
    place,
    now,
    // Whoever was told something else in this visit has heard enough, too.
    lastTipAt: VOICES.some((one) => one !== 'tip' && ranThisSession(one)) ? now : lastTipOf(user?.id),
    gapMs: TIP_GAP_MS,
    used: usedFeatures(user?.id),
    account: { seenAnnouncements: user?.seenAnnouncements ?? [], ageMs: ageOfAccount(user?.createdAt, now) },
    offers: offersNow(facts, doors),
    editor: {
      others: othersOnPage(doors.peopleOnPage(), user?.id ?? null),
      isPointable: editor === 'page' || editor === 'deck',
      openForMs: openedAt === null ? 0 : now - openedAt,
    },
    sharesAlready: sharesAlready(
      workspaces.length > 0 ? workspaces : null,
      doors.folders(),
      recentContacts().length,
    ),
    madeOne,
  };
}

function offersNow({ chat, video }: MomentFacts, doors: QuietMomentProps['doors']): ReadonlySet<TipOffer> {
  const shown = getTipFacts();
  const offers: Record<TipOffer, boolean> = {
    // On this computer there is nobody to share with.
    share: !isLocalContext() && findAnchor('share') !== null,
    comments: findAnchor('comments') !== null,
    'page-change': findAnchor('ask-vyr') !== null,
    // Whoever is there has found it.
    chat: chat && findAnchor('chat')?.ariaCurrent !== 'page',
    explainer: video && doors.canMake('video'),
    images: doors.canMake('images'),
    openSpotEdit: shown['image-viewer'] !== undefined,
    // Without a service, the voice goes on saying the old words.
    studioShowMe: video && shown['video-studio'] !== undefined,
  };
  return new Set((Object.keys(offers) as TipOffer[]).filter((name) => offers[name]));
}

function lastTipOf(userId: string | undefined): number | null {
  try {
    return readTipLast(localStorage.getItem(TIP_LAST_KEY), userId);
  } catch {
    return null;
  }
}
