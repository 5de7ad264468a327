// What the open screens can show of themselves. A tip looks it up right before it speaks of it, and again when its button is
// pressed.
import { createLogger } from '../log/logger.ts';

export interface TipFacts {
  /** A spot of the shown picture can be marked and changed. */
  'image-viewer': { openSpotEdit(): void };
  /** Goes to the words of the open explainer. */
  'video-studio': { showMe(): void };
}

const log = createLogger('tips');
const listeners = new Set<() => void>();
let facts: Readonly<Partial<TipFacts>> = {};
let isTelling = false;

export function getTipFacts(): Readonly<Partial<TipFacts>> {
  return facts;
}

/** They hold until the function that it answers is called. */
export function publishTipFacts<Name extends keyof TipFacts>(name: Name, offered: TipFacts[Name]): () => void {
  facts = { ...facts, [name]: offered };
  emit();
  return () => {
    if (facts[name] !== offered) return;
    const { [name]: _, ...others } = facts;
    facts = others;
    emit();
  };
}

/** Hears of every later change, until the function that it answers is called. Several at once are told as one. */
export function onTipFacts(hear: () => void): () => void {
  listeners.add(hear);
  return () => listeners.delete(hear);
}

function emit(): void {
  if (isTelling) return;
  isTelling = true;
  setTimeout(() => {
    isTelling = false;
    for (const hear of [...listeners]) {
      try {
        hear();
      } catch (error) {
        log.warn('[tips] facts listener failed', String(error).slice(0, 80));
      }
    }
  });
}
