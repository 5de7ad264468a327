// Two quizzes of Ben's class about the coast, with what its 24 pupils have answered. Some haven't taken one yet, some took one
// twice, and some of what they wrote in their own words waits for Ben.
import type { CaptureQuestion } from '#shared/device-ai/words/capture-page.ts';
import type { RubricCriterion } from '#shared/page/capture/assessment-entry.ts';
import { wireBespokeCapture } from '#shared/page/capture/capture-wiring.ts';
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { DatasetRow } from '#shared/responses/page-forms.ts';
import { buildQuiz } from '../../desktop/main/page-writing/builders/capture-block.ts';
import { markDocObject } from '../../desktop/main/page-writing/elements/root-marks.ts';
import { rowLines } from './sample-rows.ts';

/**
 * Makes the files of a sample workspace from the constants below: a page with the quizzes, a
 * registry of datasets and write keys, and one file of rows for each quiz. Three values tie them
 * together: the page finds a write key by `alias`, the registry leads from that key to
 * `datasetId`, and the rows lie in a file named after it. Answers follow by arithmetic from a
 * pupil's place in `PUPILS`, so the same `now` gives the same rows. `attempts` decides who took a
 * quiz and when, and `attempt` works out one row.
 */
const PAGE = 'Class 7b/Life on the coast/index.html';
const MINUTE = 60_000;
/**
 * The order counts as data: a pupil's place decides who is missing, which answers are right, who
 * tries again and what the row ids are. A name put in the middle shifts all of that for everyone
 * after it.
 */
export const PUPILS = [
  ...['Aino Berg', 'Bilal Aydin', 'Carla Mendes', 'David Kern', 'Emma Larsen', 'Farid Nazari', 'Greta Holm'],
  ...['Hugo Blanc', 'Ida Madsen', 'Jamal Osei', 'Klara Novak', 'Leo Fontana', 'Mia Jansen', 'Nils Aaberg'],
  ...['Olga Petrova', 'Priya Nair', 'Quentin Roy', 'Rania Saleh', 'Sven Dahl', 'Tara Quinn', 'Umut Kaya'],
  ...['Vera Lind', 'Wilma Stone', 'Yusuf Demir'],
];

/**
 * Each `answer` has to equal one of the `choices` to the letter, because its key is worked out
 * from its position there.
 */
interface Quiz {
  alias: string;
  datasetId: string;
  writeKey: string;
  title: string;
  intro: string;
  questions: (CaptureQuestion & { skill: string })[];
  /** Answered in one's own words. */
  open?: { prompt: string; skill: string; answers: string[]; rubric: RubricCriterion[] };
  /**
   * Has to be at least 2, since second attempts come a day after the first ones and would
   * otherwise reach `now` or later.
   */
  daysAgo: number;
  /** Who hasn't taken it, by their places in the list. */
  missing: number[];
}

/**
 * With `missing` taken off the 24 pupils, 22 have taken the first quiz and 19 the second. Three of
 * them tried again in each, which makes 25 and 22 rows.
 */
const QUIZZES: Quiz[] = [
  {
    alias: 'shore',
    datasetId: 'lds_shorequiz',
    writeKey: 'lk_7c3f1a9e52d84b06a1e8c4f2b7d90e35',
    daysAgo: 9,
    title: 'Who lives on the shore?',
    intro: 'Five questions about what we found between the rocks.',
    questions: [
      {
        prompt: 'What does a limpet do when the tide goes out?',
        choices: ['It swims after the water', 'It clamps itself to its rock', 'It digs into the sand'],
        answer: 'It clamps itself to its rock',
        skill: 'Animals',
      },
      {
        prompt: 'Which of these is no plant?',
        choices: ['Marram grass', 'Sea anemone', 'Sea lavender', 'Glasswort'],
        answer: 'Sea anemone',
        skill: 'Plants',
      },
      {
        prompt: 'Why do the roots of marram grass matter to a dune?',
        choices: ['They hold the sand', 'They keep rabbits away', 'They make the sand salty'],
        answer: 'They hold the sand',
        skill: 'Plants',
      },
      {
        prompt: 'How does a mussel eat?',
        choices: ['It hunts at night', 'It scrapes algae off rocks', 'It filters the water'],
        answer: 'It filters the water',
        skill: 'Animals',
      },
      {
        prompt: 'Where would you look for the animals that stand dry air best?',
        choices: ['High on the shore', 'Low on the shore', 'In the rock pools'],
        answer: 'High on the shore',
        skill: 'Zones',
      },
    ],
    missing: [9, 20],
  },
  {
    alias: 'tides',
    datasetId: 'lds_tidesquiz',
    writeKey: 'lk_e2b94d70c6a1483f9b5d0e7a3c81f642',
    daysAgo: 2,
    title: 'Reading the tide table',
    intro: 'Have the table of our harbour beside you.',
    questions: [
      {
        prompt: 'How many high tides are there on most days?',
        choices: ['One', 'Two', 'Four'],
        answer: 'Two',
        skill: 'Tides',
      },
      {
        prompt: 'What pulls the water up?',
        choices: ['The wind', 'The moon, mostly', 'The turning of the earth alone'],
        answer: 'The moon, mostly',
        skill: 'Tides',
      },
      {
        prompt: 'Low water is at 13:10. When is the best time to start for the rock pools?',
        choices: ['At 12:00', 'At 13:10', 'At 15:00'],
        answer: 'At 12:00',
        skill: 'Planning',
      },
    ],
    open: {
      prompt: 'Why do we never walk out to the island on a rising tide?',
      skill: 'Planning',
      answers: [
        'Because the water comes back faster than you can walk.',
        'The path in the middle is lower, so it is under water first and you can’t go back.',
        'Because it is forbidden.',
        'You would have to stay on the island until the evening.',
      ],
      rubric: [
        {
          name: 'reason',
          criterion: 'Says why the way back is cut off',
          scoreLevels: [
            { score: 0, description: 'No reason, or a wrong one' },
            { score: 1, description: 'A danger, but not where it comes from' },
            { score: 2, description: 'The water rises behind whoever walks out' },
            { score: 3, description: 'Also why that happens before one sees it' },
          ],
        },
        {
          name: 'own-words',
          criterion: 'Is told in whole sentences',
          scoreLevels: [
            { score: 0, description: 'Single words' },
            { score: 1, description: 'Whole sentences' },
          ],
        },
      ],
    },
    missing: [3, 9, 14, 17, 20],
  },
];

/** None for a question of another quiz. */
export function rightAnswerTo(question: string): string | undefined {
  // Compares the whole prompt, and the first match wins if two quizzes ask the same. Open
  // questions aren't searched, so they give undefined too.
  return QUIZZES.flatMap(({ questions }) => questions).find(({ prompt }) => prompt === question)?.answer;
}

/** By their paths below the folder of the sample workspaces. */
export function classFiles(now: number): Record<string, string> {
  // Each dataset is dated a day before its first attempts, so no row is older than the dataset it
  // lies in.
  const datasets = QUIZZES.map(({ datasetId, title, daysAgo }) => {
    const createdAt = now - (daysAgo + 1) * 1440 * MINUTE;
    return [datasetId, { name: title, page: PAGE, contract: ASSESSMENT_ENTRY_CONTRACT, fields: [], createdAt }];
  });
  // Keyed by the write key itself, so two quizzes must not share one: the later would replace the
  // earlier without an error.
  const keys = QUIZZES.map(({ alias, datasetId, writeKey }) => [
    writeKey,
    { id: `lwk_${alias}`, datasetId, fields: [] },
  ]);
  const registry = { datasets: Object.fromEntries(datasets), keys: Object.fromEntries(keys) };
  return {
    [`ben/${PAGE}`]: page(),
    'ben/.lumivex/data/datasets.json': JSON.stringify(registry),
    ...Object.fromEntries(
      QUIZZES.map((quiz) => [`ben/.lumivex/data/${quiz.datasetId}.jsonl`, rowLines(attempts(quiz, now))]),
    ),
  };
}

function page(): string {
  // The aliases here have to be the ones that `quizMarkup` writes into `data-lx-quiz`.
  const keys = Object.fromEntries(QUIZZES.map(({ alias, writeKey }) => [alias, writeKey]));
  return wireBespokeCapture(
    `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Life on the coast</title>
<link rel="stylesheet" href="/static/doc/doc-widget.css">
</head>
<body>
<article data-lx-visual="doc@v1" data-lx-doc data-lx-doc-look="modern" data-lx-page-size="a4">
<section data-lx-doc-tab data-lx-doc-tab-title="Quizzes">
<h1>Life on the coast</h1>
<p>Two short quizzes after our day at the harbour. You may take each of them again: the last time counts.</p>
${QUIZZES.map(quizMarkup).join('\n')}
</section>
</article>
</body>
</html>`,
    keys,
  );
}

/**
 * The builder hands out the form and its wrapping separately, so the name field and the open
 * question can be put into the form before it is wrapped.
 */
function quizMarkup({ alias, title, intro, questions, open }: Quiz): string {
  const { form, wrap } = buildQuiz(
    { title, intro, questions, submit: 'Hand in' },
    { id: alias, lang: 'en', surface: 'doc' },
  );
  const name = `<div class="field"><label class="name" for="${alias}-name">Your name</label><input id="${alias}-name" name="full_name" type="text" autocomplete="name" required></div>`;
  // The open question is numbered after the fixed ones: with three of them it is `q4`, the same id
  // that `attempt` gives its response.
  const written =
    open &&
    `<div class="field" data-lx-q><label class="name" for="${alias}-own"><span class="n">${questions.length + 1}.</span><span data-lx-prompt>${open.prompt}</span></label><textarea id="${alias}-own" name="q${questions.length + 1}" required></textarea></div>`;
  // Given a string to look for, `replace` changes the first match only: the name goes below the
  // first header and the open question above the first button.
  const whole = form
    .replace(/data-lx-quiz="[^"]*"/, `data-lx-quiz="${alias}"`)
    .replace('</header>', `</header>\n${name}`)
    .replace('<button', `${written ?? ''}\n<button`);
  return markDocObject(wrap(whole), 'quiz');
}

function attempts(quiz: Quiz, now: number): DatasetRow[] {
  const day = now - quiz.daysAgo * 1440 * MINUTE;
  // Keeps places in the list, not names, because everything after this calculates with the place.
  const taken = PUPILS.flatMap((_, pupil) => (quiz.missing.includes(pupil) ? [] : [pupil]));
  // Every seventh tries again a day later.
  const again = taken.filter((pupil) => pupil % 7 === 2);
  // Attempts are a minute apart and second ones follow a day later, so the rows come out in order
  // of time.
  return [
    ...taken.map((pupil, at) => attempt(quiz, pupil, 0, day + at * MINUTE)),
    ...again.map((pupil, at) => attempt(quiz, pupil, 1, day + 1440 * MINUTE + at * MINUTE)),
  ];
}

/** As a page hands it in: what was written in own words isn't marked yet. */
function attempt({ alias, questions, open }: Quiz, pupil: number, time: number, at: number): DatasetRow {
  // From 4 to 10 at the first attempt, and 2 more at the second. As the remainder it is compared
  // with is at most 9, a pupil with 10 gets everything right.
  const knows = 4 + ((pupil * 5) % 7) + time * 2;
  const responses: ({ questionId: string; score?: number } & Record<string, unknown>)[] = questions.map(
    ({ prompt, choices, answer, skill }, q) => {
      // Place 2 has `knows` 7 at first. The five shore questions give 6, 3, 0, 7 and 4, so only
      // the fourth is wrong and the score is 4 of 5. The second time `knows` is 9 and all are
      // right.
      const isRight = (pupil * 3 + q * 7) % 10 < knows;
      const wrong = choices.filter((choice) => choice !== answer);
      // Spreads the mistakes over the wrong choices. For place 2 and the fourth shore question, 5
      // % 2 picks the second wrong one, which has key B. A question needs at least one wrong
      // choice for this to work.
      const chosen = isRight ? answer : wrong[(pupil + q) % wrong.length]!;
      const keyOf = (choice: string) => String.fromCharCode(65 + choices.indexOf(choice));
      return {
        questionId: `q${q + 1}`,
        question: prompt,
        userAnswers: [keyOf(chosen)],
        answerKeys: [keyOf(answer)],
        answerOptions: choices.map((choice) => ({ key: keyOf(choice), label: choice })),
        correct: isRight,
        score: Number(isRight),
        maxScore: 1,
        skills: [skill],
      };
    },
  );
  // This response carries no `score`, which sets it apart from an answer that earned 0.
  if (open) {
    const words = pupil % open.answers.length;
    responses.push({
      questionId: `q${questions.length + 1}`,
      question: open.prompt,
      userAnswers: [open.answers[words]],
      answerOptions: [],
      answerKeys: [],
      maxScore: pointsIn(open.rubric),
      skills: [open.skill],
      isRubricBasedGrading: true,
      rubricBasedGradingCriteria: open.rubric,
    });
  }
  // An open answer adds nothing here, yet its points count in `maxScore`. Three right answers in
  // the tides quiz give 3 of 3 + 4, so about 0.43 until somebody marks the rest.
  const score = responses.reduce((sum, one) => sum + (one.score ?? 0), 0);
  const maxScore = questions.length + (open ? pointsIn(open.rubric) : 0);
  // Counts pupils and attempts from one: place 2 at the second attempt is `shore-3-2`, and its row
  // `r_shore_3_2`.
  const id = `${alias}-${pupil + 1}-${time + 1}`;
  const data = {
    schemaContract: ASSESSMENT_ENTRY_CONTRACT,
    assessmentId: alias,
    attemptId: id,
    revision: 1,
    startedAtUtc: new Date(at - (3 + (pupil % 6)) * MINUTE - pupil * 1700).toISOString(),
    submittedAtUtc: new Date(at).toISOString(),
    completionStatus: 'completed',
    userFullName: PUPILS[pupil],
    score,
    maxScore,
    scaledScore: score / maxScore,
    responses,
  };
  return { id: `r_${id.replaceAll('-', '_')}`, at, data };
}

/**
 * Takes the last level as the highest, so levels have to be listed upwards and can't be empty. The
 * rubric above gives 3 + 1 = 4.
 */
function pointsIn(rubric: readonly RubricCriterion[]): number {
  return rubric.reduce((sum, { scoreLevels }) => sum + scoreLevels.at(-1)!.score, 0);
}
