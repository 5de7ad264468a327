// What stands for the model behind the analysis console: it argues about any company, out of a few prepared texts. Nothing is
// fetched, whatever address somebody gives.
import {
  CATEGORIES,
  type Category,
  type Company,
  type Direction,
  type Observation,
  SIGNAL_ORDER,
  type Signal,
  type Snapshot,
  STRENGTHS,
} from '#shared/service/growth/kelvora.ts';
import {
  beliefOf,
  type KeptCompany,
  type NewBelief,
  type NewDesign,
  type NewMove,
  type NewQuestion,
  openInvestigation,
} from './company-loop.ts';
import { LENSES } from './lenses.ts';

export function readCompany(company: Company): Snapshot {
  const it = nameOf(company);
  const statements = [
    company.founderGoal
      ? `You are working on this: ${company.founderGoal.replace(/[.\s]+$/, '')}.`
      : `${capitalised(it)} sells something that people use at their work.`,
    'The first customers are small teams that do the same by hand today.',
    'It is to earn money by what these teams pay each month.',
  ];
  return { text: statements.join(' '), statements };
}

/** One for each lens. */
export function believe({ company }: KeptCompany): NewBelief[] {
  const it = nameOf(company);
  return CATEGORIES.map((category) => {
    const { belief, importance, why } = LENSES[category];
    return { category, importance, statement: belief.replace('IT', it), signalRationale: why };
  });
}

/** About the weakest of the beliefs that matter most and weren't asked about yet, unless another one is given. */
export function chooseQuestion(kept: KeptCompany, about?: string): NewQuestion {
  const asked = kept.investigations.map(({ assumptionId }) => assumptionId);
  const weight = ({ id, importance, signal, category }: KeptCompany['beliefs'][number]): number =>
    (asked.includes(id) ? 100 : 0) +
    (importance === 'CRITICAL' ? 0 : 20) +
    SIGNAL_ORDER.indexOf(signal ?? 'UNKNOWN') * 2 +
    (category === 'PRICING' ? 0 : 1);
  const beliefs = kept.beliefs.toSorted((a, b) => weight(a) - weight(b));
  const chosen = beliefOf(kept, about ?? '') ?? beliefs[0]!;
  const { question, blocks } = LENSES[chosen.category];
  // Of each lens one question: what is ruled out has to be another one.
  const others = CATEGORIES.filter((category) => category !== chosen.category).slice(0, 3);
  const rationale = `Of all that has to be true, this is what the rest leans on (belief ${short(chosen.id)}), and it stands at ${chosen.signal ?? 'UNKNOWN'}. ${blocks.length} ${blocks.length === 1 ? 'decision waits' : 'decisions wait'} for the answer; no other question settles as many. The model would rather be wrong about this within a week than right about it in a year: the test is cheap, the people are within reach, and either answer changes what you do next. If it holds, you can stop asking and build. If it doesn’t, most of the other beliefs needn’t be tested at all.`;
  return {
    question,
    rationale,
    assumptionId: chosen.id,
    blockedDecisions: blocks,
    candidates: [
      ...others.map((category) => ({
        question: LENSES[category].question,
        ruledOut: LENSES[category].ruledOut,
      })),
      { question, ruledOut: null },
    ],
  };
}

export function designTest(kept: KeptCompany): NewDesign {
  return LENSES[lensOf(kept)].test;
}

/** What was observed since the question was opened moves its belief, and every other one that it bears on. */
export function interpret(kept: KeptCompany): NewMove[] {
  const question = openInvestigation(kept)!;
  const since = kept.evidence.filter(({ createdAt }) => createdAt >= question.createdAt);
  const bearing = Map.groupBy(since, ({ assumptionId }) => assumptionId ?? question.assumptionId);
  return kept.beliefs.flatMap((belief) => {
    const isAsked = belief.id === question.assumptionId;
    const seen = bearing.get(belief.id) ?? [];
    const moved = movedBy(seen, belief.signal, belief.confidence);
    if (!isAsked && moved.aiSuggestedConfidence === belief.confidence) return [];
    return {
      assumptionId: belief.id,
      ...moved,
      aiRationale: rationaleOf(belief.statement, seen),
      ...(isAsked && {
        remainingUnknowns: [
          'Whether it holds for people who don’t know you',
          'Whether it holds in three months',
        ],
        alternativeExplanations: ['They wanted to be kind', 'They would have said yes to anything new'],
      }),
    };
  });
}

const STEP: Readonly<Record<Direction, number>> = { SUPPORTS: 1, WEAKENS: -1, MIXED: 0, NEUTRAL: 0 };

/** The heaviest observation says how far. The top rung takes one that has reached it. */
function movedBy(
  seen: readonly Pick<Observation, 'direction' | 'strength' | 'kelvora'>[],
  signal: Signal | undefined,
  confidence: number,
): Pick<NewMove, 'aiSuggestedStatus' | 'aiSuggestedConfidence'> {
  const sum = weightOf(seen);
  const steps = Math.sign(sum) * Math.min(3, Math.ceil(Math.abs(sum) / 2));
  const rung = Math.min(4, Math.max(0, SIGNAL_ORDER.indexOf(signal ?? 'UNKNOWN') + steps));
  const isTop = seen.some(({ kelvora }) => kelvora) || (signal === 'KELVORA' && sum >= 0);
  return {
    aiSuggestedStatus: isTop ? 'KELVORA' : SIGNAL_ORDER[rung]!,
    // Only what was observed moves it.
    aiSuggestedConfidence: seen.length
      ? Math.min(95, Math.max(5, confidence + steps * 15 + (isTop ? 15 : 0)))
      : confidence,
  };
}

/** Above 0 when more speaks for the belief than against it. */
function weightOf(seen: readonly Pick<Observation, 'direction' | 'strength'>[]): number {
  return seen.reduce(
    (all, { direction, strength }) => all + STEP[direction] * (STRENGTHS.indexOf(strength) + 1),
    0,
  );
}

/** In sections, as the model writes it. */
function rationaleOf(statement: string, seen: readonly Observation[]): string {
  const [first] = seen;
  const limits = seen.flatMap(({ limitations }) => limitations);
  const weight = weightOf(seen);
  const heading = weight > 0 ? 'Supports' : weight < 0 ? 'Weakens' : 'Mixed';
  const overall =
    weight > 0
      ? 'It is worth acting on, and worth looking at again in three months.'
      : weight < 0
        ? 'Build nothing more on it as it stands, and say what would have to be different.'
        : 'It decides nothing yet: the next observation may.';
  return `## What we believed
${statement}.

## What we observed
${seen.map(({ title, id }) => `${title.replace(/[.\s]+$/, '')} (observation ${short(id)}).`).join(' ') || 'Nothing.'}

## ${heading}
People did something here, they didn’t only say it. That counts for more than an opinion.

## Evidence strength
${first ? `${first.strength}: ${seen.length === 1 ? 'it is one observation' : `these are ${seen.length} observations`}, and all of them come from people you could reach.` : 'None: nothing new was observed.'}

## Limitations
${[...limits, 'nobody was asked who has never heard of you'].join('; ')}

## Reasoning
The criteria were fixed before the result was known, so they decide, not the hope behind them. What was seen meets one of them; it is moved as far as that carries, and no further.

## Next question
Does it hold for people who don’t know you?

## Overall
${overall}`;
}

function lensOf(kept: KeptCompany): Category {
  return beliefOf(kept, openInvestigation(kept)!.assumptionId)!.category;
}

/** A company that was described in a sentence has no name yet that would stand in another one. */
function nameOf({ name, websiteUrl }: Company): string {
  return websiteUrl ? name : 'the product';
}

function short(id: string): string {
  return id.slice(0, 8);
}

function capitalised(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}
