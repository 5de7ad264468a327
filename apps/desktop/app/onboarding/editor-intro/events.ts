// What is counted of the intro: which cards people look at, and how they go on from them.
import { track } from '../../core/analytics/track.ts';
import { INTRO_FEATURES, type IntroFeature, type IntroInput, type IntroKind } from './features.ts';

export interface IntroEvent {
  action: 'shown' | 'card' | 'try_it' | 'closed';
  editor: IntroKind;
  input: IntroInput;
  /**
   * An empty string is left out of the counted properties, just like a missing card.
   */
  card?: IntroFeature | '';
  index?: number;
  cards?: number;
  method?: string;
}

export function editorIntroEventProps(event: IntroEvent): Record<string, string | number> {
  const { action, editor, input, card, index, cards, method } = event;
  // Spreading undefined, false or '' adds nothing, so absent fields leave no key behind. The
  // numbers are tested by type because 0, the first card, would be lost in a plain truth test.
  return {
    action,
    editor,
    input,
    ...(card && { card }),
    ...(typeof index === 'number' && { index: within(index, 0, INTRO_FEATURES.length - 1) }),
    ...(typeof cards === 'number' && { cards: within(cards, 1, INTRO_FEATURES.length) }),
    ...(method && { method }),
  };
}

export function countIntro(event: IntroEvent): void {
  track('editor_intro', { surface: 'app', properties: editorIntroEventProps(event) });
}

/**
 * Rounds before it clamps: 7.6 between 0 and 2 becomes 8, then 2.
 */
function within(value: number, least: number, most: number): number {
  return Math.min(Math.max(Math.round(value), least), most);
}
