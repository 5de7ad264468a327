// The area "learn": how the person uses what their searches find, which `picks` reads, and how they answer others, which
// `reviews` does. It goes to nobody.
import { cleanReviewLog } from '#shared/teammate/learning/review-log.ts';
import type { SearchLearnEvent, SearchLearnSummary } from '#shared/teammate/learning/search-events.ts';
import type { AgentCore } from '../agent-core.ts';
import type { Verbs } from '../areas.ts';

/** What could be given to others in a year, if somebody received it. */
const PER_YEAR = 12;
const MOST_ITEMS = 200;

export async function learnVerbs(core: AgentCore): Promise<Verbs> {
  const { picks, reviews, kin } = core.ownFiles;
  const settings = await core.store('learning', { contributes: false });

  function noteAct(event: Partial<Extract<SearchLearnEvent, { type: 'act' | 'act-set' }>>): boolean {
    const { act, seq } = event;
    const items: unknown = event.type === 'act-set' ? event.items : [event];
    if (typeof act !== 'string' || typeof seq !== 'number' || !Array.isArray(items)) return false;
    for (const item of items.slice(0, MOST_ITEMS)) {
      const { ref, rank } = Object(item) as { ref?: unknown; rank?: unknown };
      if (typeof ref === 'string' && typeof rank === 'number') picks.noteAct(act, seq, ref, rank);
    }
    return true;
  }

  return {
    summary: () => reviews.summary(),
    async reset() {
      await reviews.forget();
      return true;
    },
    resume: (given) => reviews.resume(String(Object(given).scope)),
    wrong: (given) => reviews.wrong(String(Object(given).targetId)),
    async review(given) {
      const review = cleanReviewLog(Object(given).review);
      return review !== null && (await reviews.learn(review));
    },

    'search-event'(given) {
      const { event } = Object(given) as { event?: unknown };
      const { type } = Object(event) as { type?: unknown };
      if (type === 'act' || type === 'act-set') return noteAct(Object(event));
      if (type === 'end') picks.noteEnd();
      return type === 'end' || type === 'preview-end';
    },
    'search-summary'(): SearchLearnSummary {
      const { labelled, remembered, right, rightUnlearned } = picks.facts();
      return {
        labelled,
        remembered,
        firstRight: { right, of: labelled },
        firstRightBase: { right: rightUnlearned, of: labelled },
        contribute: { on: settings.value.contributes, sentThisYear: 0, perYear: PER_YEAR },
      };
    },
    async 'search-forget'() {
      await Promise.all([picks.forget(), kin.forgetAll()]);
      return true;
    },
    async 'search-contribute'(given) {
      settings.value.contributes = (Object(given) as { on?: unknown }).on === true;
      await settings.keep();
      return true;
    },
    // Nobody receives anything yet: there is nothing to show of it, to give or to take back.
    'search-preview': () => null,
    'search-donate-preview': () => null,
    'search-donate': () => false,
    'search-donations-forget': () => true,
  };
}
