// What the computer's own program learns of the person's searches. In a browser there is none, and nothing is told.
import { errCode } from '#shared/crypto/err-code.ts';
import type { TeammateW3 } from '#shared/shell/teammate-agent.ts';
import type { SearchLearnEvent, SearchLearnSummary } from '#shared/teammate/learning/search-events.ts';
import { createLogger } from '../../../core/log/logger.ts';

declare global {
  interface Window {
    teammateW3?: TeammateW3;
  }
}

/** False, or null, where the program didn't answer. */
export interface SearchLearnBridge {
  event(event: SearchLearnEvent): Promise<boolean>;
  summary(): Promise<SearchLearnSummary | null>;
  forget(): Promise<boolean>;
  contribute(on: boolean): Promise<boolean>;
  /** What would be given to others. */
  preview(): Promise<unknown>;
  donatePreview(): Promise<unknown>;
  donate(donation: unknown): Promise<boolean>;
  forgetDonations(): Promise<boolean>;
}

const log = createLogger('search-learn');

/**
 * Gives null when the view has no callable `invoke`, so a plain browser gets no bridge at all and
 * callers have to allow for that.
 */
export function electronSearchLearnBridge(view: { teammateW3?: TeammateW3 }): SearchLearnBridge | null {
  const w3 = view.teammateW3;
  if (typeof w3?.invoke !== 'function') return null;

  // Doesn't reject: a failed `invoke` is logged with its verb and error code, without the
  // argument, and comes back as null.
  async function call(verb: string, argument?: object): Promise<unknown> {
    try {
      // The `await` has to stay, since a promise returned bare would reject outside this `try` and
      // skip the `catch`.
      return await w3!.invoke(`w3:learn:${verb}`, argument);
    } catch (error) {
      log.warn('[search-learn] bridge call failed', { verb, err: errCode(error) });
      return null;
    }
  }
  // Just a literal `true` counts as taken. Null from a failed call, undefined or any other truthy
  // answer gives false.
  const isTaken = async (verb: string, argument?: object) => (await call(verb, argument)) === true;

  return {
    event: (event) => isTaken('search-event', { event }),
    summary: () => call('search-summary') as Promise<SearchLearnSummary | null>,
    forget: () => isTaken('search-forget'),
    contribute: (on) => isTaken('search-contribute', { on }),
    preview: () => call('search-preview'),
    donatePreview: () => call('search-donate-preview'),
    donate: (donation) => isTaken('search-donate', { donation }),
    forgetDonations: () => isTaken('search-donations-forget'),
  };
}

export function searchLearnBridge(): SearchLearnBridge | null {
  // Where `window` isn't declared at all, naming it would throw; `typeof` doesn't.
  return typeof window === 'undefined' ? null : electronSearchLearnBridge(window);
}
