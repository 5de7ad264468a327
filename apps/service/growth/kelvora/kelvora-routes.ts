// The analysis console's part of the service. A script stands for the model: it takes its time, and can lose an answer.
import {
  DIRECTIONS,
  EXPERIMENT_STATUSES,
  type KelvoraRoutes,
  type NextKind,
  OBSERVATION_TYPES,
  STRENGTHS,
} from '#shared/service/growth/kelvora.ts';
import type { PersonsCall, Route, RoutesFor } from '../../serving/area.ts';
import type { KeptList } from '../../serving/kept-list.ts';
import { ofStaff } from '../../serving/of-staff.ts';
import { refusal } from '../../serving/refusal.ts';
import { textIn } from '../../serving/text-in.ts';
import { wholeText } from '../../serving/whole-text.ts';
import {
  beliefOf,
  confirmMove,
  describeCompany,
  designExperiment,
  detailOf,
  type KeptCompany,
  moveExperiment,
  nameCompany,
  openQuestion,
  overviewOf,
  proposeMoves,
  recordDecision,
  recordObservation,
  writeBeliefs,
  writeSnapshot,
} from './company-loop.ts';
import { believe, chooseQuestion, designTest, interpret, readCompany } from './script.ts';

/** Its first answer gets lost, and the work goes on. */
const LOSES_AN_ANSWER = 'lost.test';
const SHORT_TEXT = 2000;
const LONG_TEXT = 50_000;

type CompanyCall = PersonsCall & { kept: KeptCompany };

/** `pace` is awaited while the script thinks. */
export function kelvoraRoutes(
  companies: KeptList<KeptCompany>,
  pace: () => Promise<unknown>,
): RoutesFor<KelvoraRoutes> {
  // The functions of the loop have already changed the object itself, so there are no fields to
  // hand over here. It has to be called after each change.
  const keep = (kept: KeptCompany): void => companies.change(kept, {});
  // Finds the company once for all routes below it, and answers 404 before their own code runs, so
  // they can count on `kept`.
  const ofCompany = <Answer>(
    answer: (call: CompanyCall) => Answer,
  ): Route<Answer | Response | Promise<Response>> =>
    ofStaff((call): Answer | Response => {
      const kept = companies.find(call.param('company'));
      return kept ? answer({ ...call, kept }) : refusal(404, 'Not Found');
    });

  /** Whoever asks for the same again while it is under way waits for the same end. */
  const running = new Map<string, Promise<void>>();
  // Wraps a step of the script: it checks that the step is due, waits for the pace, then lets
  // `write` change the company and saves it. `kinds` are the steps at which the route may be
  // asked.
  const think = (
    kinds: readonly NextKind[],
    write: (kept: KeptCompany) => void,
  ): Route<Response | Promise<Response>> =>
    ofCompany(async ({ kept }) => {
      if (!kinds.includes(kept.next)) return refusal(409, 'Something else comes next for this company');
      // The step is part of the key, so a request for the following step doesn't get caught up in
      // the work of the one before.
      const key = `${kept.id} ${kept.next}`;
      // `paces` is how many pauses come before the writing: one as a rule, three behind a lost
      // answer.
      const finish = async (paces: number): Promise<void> => {
        while (paces-- > 0) await pace();
        // Somebody has gone on meanwhile, in their own words.
        if (!kinds.includes(kept.next)) return;
        // Writing sets `next` to another step, so the check above also keeps the same result from
        // being written twice.
        write(kept);
        keep(kept);
      };
      // Has to be read before the work is put into the map below, or no request would be the
      // first.
      const isFirst = !running.has(key);
      // Just the request that starts the work loses its answer. One that repeats it finds the work
      // running, waits for it and gets its 204.
      const isLost = isFirst && kept.company.name === LOSES_AN_ANSWER && kept.next === 'analyze';
      // The entry goes away after a failure too, so that the next request starts afresh. The
      // removal runs in a later microtask, so it can't come before the line below even if the work
      // ends quickly.
      const work = running.get(key) ?? finish(isLost ? 3 : 1).finally(() => running.delete(key));
      running.set(key, work);
      if (!isLost) {
        await work;
        return new Response(null, { status: 204 });
      }
      // Nobody here waits for this work, and without a handler its failure would be an unhandled
      // rejection, which by default ends a Node process. Another request that waits for the same
      // work still gets the error.
      work.catch((error) => console.warn('[kelvora] the work behind a lost answer failed:', error));
      // The answer is given up after one pause while the work needs three, so the company is still
      // unchanged when the 504 arrives.
      await pace();
      return new Response(null, { status: 504 });
    });

  // A handler that returns nothing is answered with 204.
  return {
    'GET /kelvora/access': ofStaff(() => ({ isOpen: true })),
    'GET /kelvora/companies': ofStaff(() => ({
      companies: companies.all.map(({ company }) => company).toReversed(),
    })),
    'POST /kelvora/companies': ofStaff(async ({ json }) => {
      const { name, websiteUrl, founderGoal } = await json();
      const named = textIn(name, 200);
      if (!named) return refusal(400, 'A company needs a name');
      const address = wholeText(websiteUrl, SHORT_TEXT);
      const goal = wholeText(founderGoal, LONG_TEXT);
      // An empty address or goal adds no field, instead of one with an empty text.
      const kept = nameCompany({
        name: named,
        ...(address && { websiteUrl: address }),
        ...(goal && { founderGoal: goal }),
      });
      companies.add(kept);
      return kept.company;
    }),
    'GET /kelvora/companies/:company': ofCompany(({ kept }) => overviewOf(kept)),
    'GET /kelvora/companies/:company/events': ofCompany(({ kept }) => ({ events: kept.events })),
    'GET /kelvora/companies/:company/assumptions/:assumption': ofCompany(({ kept, param }) => {
      const belief = beliefOf(kept, param('assumption'));
      return belief ? detailOf(belief) : refusal(404, 'Not Found');
    }),

    'POST /kelvora/companies/:company/analyze': think(['analyze'], (kept) =>
      writeSnapshot(kept, readCompany(kept.company)),
    ),
    'POST /kelvora/companies/:company/assumptions': think(['generate_assumptions'], (kept) =>
      writeBeliefs(kept, believe(kept)),
    ),
    'POST /kelvora/companies/:company/investigation': think(
      ['select_investigation', 'next_investigation'],
      (kept) => openQuestion(kept, chooseQuestion(kept)),
    ),
    'POST /kelvora/companies/:company/experiments': think(['design_experiment'], (kept) =>
      designExperiment(kept, designTest(kept)),
    ),
    'POST /kelvora/companies/:company/experiments/:experiment/interpret': think(
      ['interpret_evidence'],
      (kept) => proposeMoves(kept, interpret(kept)),
    ),

    'POST /kelvora/companies/:company/describe': ofCompany(async ({ kept, json }) => {
      // No check of `next` here: a person may correct the description at whatever step the loop
      // is.
      const statements = statementsOf(wholeText((await json()).text, LONG_TEXT));
      if (statements.length === 0) return refusal(400, 'Say what the company is');
      describeCompany(kept, statements);
      keep(kept);
    }),
    'POST /kelvora/companies/:company/evidence': ofCompany(async ({ kept, json }) => {
      const given = await json();
      const title = wholeText(given.title, SHORT_TEXT);
      // Looking the word up in the list gives either one of the known values with its type, or
      // undefined for everything else.
      const type = OBSERVATION_TYPES.find((one) => one === given.type);
      const direction = DIRECTIONS.find((one) => one === given.direction);
      const strength = STRENGTHS.find((one) => one === given.strength);
      if (!title || !type || !direction || !strength) return refusal(400, 'The observation isn’t complete');
      // Looked up among the beliefs of this company, so the id of another company's belief counts
      // as unknown.
      const assumptionId =
        given.assumptionId === undefined ? undefined : beliefOf(kept, String(given.assumptionId))?.id;
      const experimentId = kept.experiments.find(({ id }) => id === given.experimentId)?.id;
      // Leaving the field out is fine. An id that was given but not found is undefined on the left
      // and differs from what was wanted, so it is refused instead of being dropped; a null is
      // refused in the same way.
      const isTied = (id: string | undefined, wanted: unknown): boolean =>
        wanted === undefined || id === wanted;
      if (!isTied(assumptionId, given.assumptionId) || !isTied(experimentId, given.experimentId))
        return refusal(400, 'It is tied to something that isn’t there');
      // Something other than a list counts as no limitations, and empty entries fall out below:
      // "One town" and "" leave one.
      const limitations = Array.isArray(given.limitations) ? given.limitations : [];
      recordObservation(kept, {
        title,
        description: wholeText(given.description, LONG_TEXT),
        source: wholeText(given.source, SHORT_TEXT),
        type,
        direction,
        strength,
        limitations: limitations.flatMap((limit) => wholeText(limit, SHORT_TEXT) || []),
        ...(assumptionId && { assumptionId }),
        ...(experimentId && { experimentId }),
      });
      keep(kept);
    }),
    'PATCH /kelvora/companies/:company/experiments/:experiment': ofCompany(async ({ kept, param, json }) => {
      // Searches all experiments of the company, not just the current one, so that an earlier one
      // can still be closed.
      const experiment = kept.experiments.find(({ id }) => id === param('experiment'));
      if (!experiment) return refusal(404, 'Not Found');
      const { status: wanted } = await json();
      const status = EXPERIMENT_STATUSES.find((one) => one === wanted);
      // An unknown status and one that can't be reached get the same answer. moveExperiment
      // changes nothing when it returns false.
      if (!status || !moveExperiment(kept, experiment, status))
        return refusal(409, 'The experiment can’t get there from where it is');
      keep(kept);
    }),
    'POST /kelvora/companies/:company/moves/:move/confirm': ofCompany(({ kept, param }) => {
      // The step isn't checked, because an unknown move is the one thing that can go wrong:
      // confirming again is answered like the first time.
      if (!confirmMove(kept, param('move'))) return refusal(404, 'Not Found');
      keep(kept);
    }),
    'POST /kelvora/companies/:company/decisions': ofCompany(async ({ kept, json }) => {
      const text = wholeText((await json()).text, LONG_TEXT);
      if (!text) return refusal(400, 'Say what you are doing differently');
      // recordDecision moves the loop on from wherever it is, so this check is what keeps a
      // decision from skipping steps.
      if (kept.next !== 'record_decision') return refusal(409, 'Something else comes next for this company');
      recordDecision(kept, text);
      keep(kept);
    }),
  };
}

/** A line for each, or else a sentence; there are at most three. */
function statementsOf(text: string): string[] {
  // Blank lines disappear here, because flatMap drops the empty array that stands in for them.
  const lines = text.split(/\n+/).flatMap((line) => line.trim() || []);
  // The split comes after the mark and needs a space behind it, so "acme.test sells tea. It
  // ships." makes two sentences and the name stays whole. An empty text splits into one empty
  // string, which the filter removes, and the caller then refuses the empty list.
  const parts = lines.length > 1 ? lines : text.split(/(?<=[.!?])\s+/).filter(Boolean);
  // Nothing is cut off: of five parts the first two stay and the other three become the third.
  return parts.length > 3 ? [...parts.slice(0, 2), parts.slice(2).join(' ')] : parts;
}
