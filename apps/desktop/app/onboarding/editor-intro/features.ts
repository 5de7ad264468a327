// What the editor's introduction presents, and for which kinds of page.

export const INTRO_KINDS = ['doc', 'deck', 'page'] as const;
export type IntroKind = (typeof INTRO_KINDS)[number];

/** In the order of their cards. */
export const INTRO_FEATURES = ['suggest', 'blocks', 'responses'] as const;
export type IntroFeature = (typeof INTRO_FEATURES)[number];

export type IntroInput = 'touch' | 'mouse';

/** The name under which an account remembers that its person knows the feature, whatever page showed it. */
export function introId(feature: IntroFeature): string {
  return `editor-intro:${feature}`;
}

export function isIntroKind(value: unknown): value is IntroKind {
  return (INTRO_KINDS as readonly unknown[]).includes(value);
}

export function isIntroFeature(value: unknown): value is IntroFeature {
  return (INTRO_FEATURES as readonly unknown[]).includes(value);
}
