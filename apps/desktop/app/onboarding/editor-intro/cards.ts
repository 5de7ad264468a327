// The cards of the editor's introduction: which there are for somebody, and with which words.
import { INTRO_FEATURES, type IntroFeature, type IntroInput, type IntroKind, introId } from './features.ts';

/** All but `feature` are keys of texts. */
export interface IntroCard {
  feature: IntroFeature;
  titleKey: string;
  bodyKey: string;
  tryKey: string;
  /** The scene in words: screen readers pass the scene itself by. */
  altKey: string;
  noteKey?: string;
}

/** What works for this person on this page; null while it isn't known. */
export interface IntroAbilities {
  touchOnly: boolean;
  isGuest: boolean;
  suggestions: boolean | null;
  /** Pictures and explainer videos can be made in the page. */
  making: boolean;
  /** A quiz can be made, and its answers are collected. */
  answers: boolean;
}

export function introCard(kind: IntroKind, feature: IntroFeature, input: IntroInput, guest = false): IntroCard {
  const body = input === 'touch' ? 'bodyTouch' : 'body';
  const note = guest && { noteKey: 'editorIntro.blocks.guestNote' };
  if (feature === 'suggest') return cardOf(kind, feature, 'body');
  if (feature === 'blocks') return { ...cardOf(kind, feature, body), ...note };
  return { ...cardOf(kind, 'responses', body), ...note };
}

function cardOf(kind: IntroKind, feature: IntroFeature, body: 'body' | 'bodyTouch'): IntroCard {
  return {
    feature,
    titleKey: `editorIntro.${feature}.title`,
    bodyKey: `editorIntro.${feature}.${body}.${kind}`,
    tryKey: `editorIntro.${feature}.try`,
    altKey: `editorIntro.${kind}.${feature}.alt`,
  };
}

/** Null while something isn't known yet. The suggestions' card speaks of a key that touched devices lack. */
export function availableFeatures({
  touchOnly,
  suggestions,
  making,
  answers,
}: IntroAbilities): IntroFeature[] | null {
  if (suggestions === null) return null;
  const works = { suggest: suggestions && !touchOnly, blocks: making, responses: answers };
  return INTRO_FEATURES.filter((feature) => works[feature]);
}

export function introCards(
  kind: IntroKind,
  features: readonly IntroFeature[],
  seen: readonly string[],
  { touchOnly, isGuest }: Pick<IntroAbilities, 'touchOnly' | 'isGuest'>,
): IntroCard[] {
  return INTRO_FEATURES.filter((feature) => features.includes(feature) && !seen.includes(introId(feature))).map(
    (feature) => introCard(kind, feature, touchOnly ? 'touch' : 'mouse', isGuest),
  );
}
