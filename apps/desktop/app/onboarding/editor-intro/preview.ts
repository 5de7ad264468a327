// The address can ask for a look at the intro, for any kind of page: "?editor_intro=1&kind=deck&card=blocks&input=touch".
import { type IntroFeature, type IntroInput, type IntroKind, isIntroFeature, isIntroKind } from './features.ts';

export interface IntroPreview {
  kind: IntroKind | null;
  input: IntroInput | null;
  card: IntroFeature | null;
}

/**
 * Null means that no preview is asked for, or that the address couldn't be read.
 */
export function readPreview(): IntroPreview | null {
  try {
    const query = new URLSearchParams(location.search);
    // A missing parameter reads as null, which isn't in the set, so the usual address ends here.
    if (!ASKS.has(query.get('editor_intro'))) return null;
    const [kind, input, card] = [query.get('kind'), query.get('input'), query.get('card')];
    // A value that isn't known becomes null on its own; the rest of the preview still counts.
    return {
      kind: isIntroKind(kind) ? kind : null,
      input: input === 'touch' || input === 'mouse' ? input : null,
      card: isIntroFeature(card) ? card : null,
    };
  } catch {
    return null;
  }
}

const ASKS = new Set<string | null>(['show', 'preview', '1']);
