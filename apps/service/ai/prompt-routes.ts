// What the fields in which people ask Vyr are given: examples that fit the place, and the rest of a request that is being typed.
import type { PromptRoutes } from '#shared/service/generation.ts';
import { type Area, type RoutesFor, signedIn } from '../serving/area.ts';

const EXAMPLES = ['Write a summary at the top', 'Make it shorter', 'Say it more simply', 'Turn it into a list'];
const ENDINGS = [
  ['make it', ' shorter'],
  ['translate', ' into Portuguese'],
  ['add a', ' summary at the top'],
  ['write a', ' friendly invitation to the fair'],
] as const;

export function promptArea(): Area {
  return {
    routes: {
      'GET /ai/config': signedIn(() => ({ promptRecording: true })),
      'POST /ai/prompt-suggestions': signedIn(async ({ json }) => {
        const { elementSummary } = await json();
        const about = String(elementSummary ?? '').slice(0, 24);
        return { suggestions: about ? [`Make “${about}” shorter`, ...EXAMPLES] : [] };
      }),
      'POST /ai/prompt-suggestions/complete': signedIn(async ({ json }) => {
        const text = String((await json()).text ?? '');
        const ending = ENDINGS.find(([begins]) => text.trimEnd().toLowerCase().endsWith(begins));
        return { suffix: ending?.[1] ?? '' };
      }),
    } satisfies RoutesFor<PromptRoutes>,
  };
}
