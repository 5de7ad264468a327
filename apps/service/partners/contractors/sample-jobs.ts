// Jobs to begin with: some are open, one is closed, and one is still being written.
import type { KeptJob } from './contractor-records.ts';

/**
 * Builds six complete job records when the module loads, each through job(), which fills in what
 * an entry leaves out. The three numbers of an entry are, in order, the tasks for each contractor,
 * the cents for one task and the days to finish: 'job-budget' asks for 4 tasks at 8,500 cents,
 * which makes 34,000 cents for each contractor.
 */
export const SAMPLE_JOBS: KeptJob[] = [
  job('job-budget', 'A budget in ten minutes', 4, 8_500, 28, {
    description:
      'Four short films, each about one budget that people really keep: a household, a club, a holiday, a wedding.\n\nShow the whole way from an empty sheet to the chart, without a cut in the typing. Three to five minutes each, upright or wide.',
  }),
  job('job-teachers', 'Slides for the first lesson', 3, 4_250, 14, {
    description:
      'Three posts for teachers who prepare their first week. Make the slides in Lumivex, teach with them once, and tell what worked.',
  }),
  job('job-subtitles', 'German subtitles for the guides', 2, 6_000, 10, {
    description: 'Two of our guides need German subtitles, as a file with times.',
    currency: 'EUR',
    status: 'CLOSED',
  }),
  job('job-choirs', 'Programmes for choirs and small stages', 2, 7_000, 21, {
    description:
      'Design two concert programmes that a choir can print on a home printer: one folded, one as a single sheet.\n\nWe want to see the real evening, so send a photo of the printed programme, too.',
    maxContractors: 3,
  }),
  job('job-recipes', 'A family cookbook, page by page', 5, 3_600, 30, {
    description:
      'Write five recipes as interactive pages, with amounts that follow the number of guests. Your own family’s recipes are the best ones.',
  }),
  job('job-winter', 'Winter market posters', 2, 5_500, 14, {
    description: 'Two posters, to be decided after the spring fair.',
    status: 'DRAFT',
  }),
];

function job(
  id: string,
  title: string,
  deliverableCount: number,
  payPerTaskCents: number,
  completionDays: number,
  more: Partial<KeptJob> & Pick<KeptJob, 'description'>,
): KeptJob {
  const numbers = { deliverableCount, payPerTaskCents, completionDays, maxContractors: 2 };
  // The order of the spreads decides: more comes last, so what an entry names there wins over the
  // defaults. 'job-choirs' ends with 3 contractors instead of 2, and 'job-subtitles' is in EUR and
  // CLOSED instead of USD and OPEN.
  return { id, title, ...numbers, currency: 'USD', status: 'OPEN', ...more };
}
