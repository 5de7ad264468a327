// What is asked before a build, and what becomes of the answers.
import { afterEach, expect, test, vi } from 'vitest';
import type { Intake, IntakeEvent, IntakeQuestion } from '#shared/service/intake.ts';
import { recordFlowAction } from '../../create/run-log/run-log.ts';
import { ALL_OPTION_ID, chipModel, firstUnansweredRequired, NO_ANSWERS, OTHER_OPTION_ID } from './chips.ts';
import {
  defaultAnswers,
  enrichedPrompt,
  fitDefaultsToCeiling,
  intakeWidgetDirective,
  whatToMakeDirective,
} from './directives.ts';
import { deriveFolderName } from './folder-name.ts';
import { foldIntakeEvent, NOTHING_ASKED, readIntakeResponse } from './intake-events.ts';
import { localizeKindQuestions, videoKindAnswers } from './kind-answers.ts';
import { revealAt } from './reveal.ts';

// Follows an intake from the service's streamed answer to the text of a build request: events are
// read and folded into questions, chips turn choices into new answers, and directives put those
// answers into words. Reveal steps, default picks, folder names and video answers are checked on
// their own, many of them through tables of input and expected output. Vitest hoists the mock
// above the imports, so the code under test gets a run log that records nothing real. Its calls
// are cleared after each test, which keeps one test's clicks out of the next one's checks.
vi.mock('../../create/run-log/run-log.ts');
afterEach(() => vi.clearAllMocks());

const LABELS = { all: 'All', other: 'Other' };
/**
 * Options come as ids parted by spaces, so 'a b' gives a and b labelled A and B. Splitting an
 * empty string yields one empty entry; the filter drops it, so such a question has no options at
 * all.
 */
const question = (id: string, options = '', more: Partial<IntakeQuestion> = {}): IntakeQuestion => ({
  id,
  label: `${id}?`,
  options: options
    .split(' ')
    .filter(Boolean)
    .map((option) => ({ id: option, label: option.toUpperCase() })),
  ...more,
});

test('a slow answer is read line by line, also where it is cut within a letter', async () => {
  // The blank line and the one that isn't JSON must be skipped without ending the reading, and the
  // last line has no line break after it but still counts.
  const lines =
    '{"type":"header","title":"é"}\n\nnot JSON\n{"type":"question","question":{"id":"a"}}\n{"type":"done","projectName":"P"}';
  const bytes = new TextEncoder().encode(lines);
  const body = new ReadableStream({
    start(controller) {
      // Pieces of 26 bytes end in the middle of the header line and again in the question line, so
      // the reader has to keep an unfinished line until the rest arrives.
      for (let at = 0; at < bytes.length; at += 26) controller.enqueue(bytes.slice(at, at + 26));
      controller.close();
    },
  });
  const heard: string[] = [];
  // The capitals in the type must not keep the body from being read as lines.
  const headers = { 'Content-Type': 'application/x-NDJSON' };
  const end = await readIntakeResponse(new Response(body, { headers }), ({ type }) => heard.push(type));
  expect(heard.join()).toBe('header,question,done');
  expect(end).toEqual({ type: 'done', projectName: 'P' });
  // A plain JSON body has no events of its own and comes back as if it were a single done event.
  expect(await readIntakeResponse(Response.json({ questions: [] }), () => {})).toEqual({
    type: 'done',
    questions: [],
  });
  // A stream that ends without a done event gives null, which tells a broken-off answer from an
  // empty one.
  expect(await readIntakeResponse(new Response('{"type":"reset"}', { headers }), () => {})).toBeNull();
});

test('a question is asked once, and starting over forgets what was asked', () => {
  const events = [
    { type: 'header', title: 'x' },
    { type: 'feature', feature: { id: 'f', label: 'F' } },
    { type: 'question', question: question('a') },
    { type: 'question', question: question('a', 'other') },
    { type: 'later' },
  ] as IntakeEvent[];
  // The second question with the id a is dropped together with its option, and the event of type
  // "later" adds nothing.
  const soFar = events.reduce(foldIntakeEvent, NOTHING_ASKED);
  // Arrays must still agree in length here, so a repeated question or an option taken from the
  // repeat would fail the match.
  expect(soFar).toMatchObject({ questions: [question('a')], features: [{ id: 'f' }] });
  expect(foldIntakeEvent(soFar, { type: 'reset' })).toEqual(NOTHING_ASKED);
});

// Each pair of digits is the words, then the chips, of one question. The first takes 2 + 2 steps
// and the second 1 + 1, six in all: step 3 shows two words and one chip of the first, step 5 all
// of it and the word of the second. Steps past the end are allowed.
test.each([
  [0, 0, '00', '00', false],
  [1, 1, '10', '00', false],
  [3, 1, '21', '00', false],
  [5, 2, '22', '10', false],
  [99, 2, '22', '11', true],
])('at step %i, %i questions are visible', (step, visible, first, second, done) => {
  const shown = revealAt(
    [
      { label: 'Who reads', options: 2 },
      { label: 'Why', options: 1 },
    ],
    step,
  );
  const of = (at: number) => `${shown.words[at]}${shown.chips[at]}`;
  expect([shown.visibleQuestions, of(0), of(1), shown.done]).toEqual([visible, first, second, done]);
});

test('"all" picks every option and clears them again, and leaves what is typed', () => {
  const many = question('q', 'a b c', { multiSelect: true });
  // One option and an answer in the person's own words are picked, so "all" starts from a partial
  // choice.
  const given = { ...NO_ANSWERS, multiAnswers: { q: ['a', OTHER_OPTION_ID] } };
  const all = chipModel(many, given, LABELS).toggle(ALL_OPTION_ID);
  expect(all.multiAnswers.q).toEqual(['a', 'b', 'c', OTHER_OPTION_ID]);
  expect(chipModel(many, all, LABELS).toggle(ALL_OPTION_ID).multiAnswers.q).toEqual([OTHER_OPTION_ID]);
  // Only the last call is looked at, so this has to stand before the next toggle. The second click
  // on "all" cleared the options, hence `on: false`.
  expect(recordFlowAction).toHaveBeenLastCalledWith('chip_toggle', {
    qid: 'q',
    question: 'q?',
    option: ALL_OPTION_ID,
    label: 'All',
    on: false,
    multi: true,
  });
  expect(chipModel(many, all, LABELS).toggle('b').multiAnswers.q).toEqual(['a', 'c', OTHER_OPTION_ID]);
});

// The chip for an own answer follows real options only: a question without options gets no chips.
// It is also absent for content-mode, and for tone when the output is audio. Two options in a
// multi-select bring no "all" chip.
test.each([
  [question('q', 'a b c'), '', 'a b c __other__'],
  [question('q', 'a b', { multiSelect: true }), '', 'a b __other__'],
  [question('q'), '', ''],
  [question('content-mode', 'a b'), '', 'a b'],
  [question('tone', 'a b'), 'audio', 'a b'],
  [question('tone', 'a b'), '', 'a b __other__'],
])('of %j for "%s" the chips are "%s"', (asked, kind, expected) => {
  expect(
    chipModel(asked, NO_ANSWERS, LABELS, kind)
      .chips.map(({ id }) => id)
      .join(' '),
  ).toBe(expected);
});

// Picking "other" and typing only a space leaves the required question open, so its id is
// returned; null means that nothing is missing. A free answer counts even where the question has
// options.
test('a blank text is no answer', () => {
  const asked = [question('a', 'x', { required: true })];
  const other = { ...NO_ANSWERS, answers: { a: OTHER_OPTION_ID }, otherAnswers: { a: ' ' } };
  expect(firstUnansweredRequired(asked, other)).toBe('a');
  expect(firstUnansweredRequired(asked, { ...other, otherAnswers: { a: 'mine' } })).toBeNull();
  expect(firstUnansweredRequired(asked, { ...NO_ANSWERS, freeAnswers: { a: 'free' } })).toBeNull();
});

// The arguments are parts, chapters, how many things to make, a name and an output kind. Without
// "one", every chapter is paired with every part, chapter by chapter. "3 chapters" and "12" are
// dropped as mere counts, while "2024" stays. A part with its own output type carries that tag.
test.each<[unknown[], string]>([
  [[[' ', '']], ''],
  [[['Intro', 'Quiz'], [], 'one'], '- It: Intro; Quiz'],
  [[['Intro'], ['2024', '2025 plans']], '- 2024 — Intro\n- 2025 plans — Intro'],
  [[['Intro'], ['Rome', '3 chapters', '12'], 'one', 'Trip', 'doc'], '- Rome [DOC]: Intro'],
  [
    [
      ['Intro', { label: 'Slides', outputType: 'presentation' }],
      ['Rome', 'Oslo'],
    ],
    '- Rome — Intro\n- Rome — Slides [PRESENTATION]\n- Oslo — Intro\n- Oslo — Slides [PRESENTATION]',
  ],
])('%j is to be made', (args, expected) => {
  const directive = whatToMakeDirective(...(args as Parameters<typeof whatToMakeDirective>));
  // The first line is the heading and isn't compared, which also lets an empty directive pass as
  // an empty string.
  expect(directive.split('\n').slice(1).join('\n')).toBe(expected);
});

// Pages are parts times chapters: 2 × 3 = 6 is over a ceiling of 4, so Lima goes and 2 × 2 remain.
// When one thing is made, or no ceiling is given, nothing is cut.
test.each([
  [['a', 'b'], ['Rome', 'Oslo', 'Lima'], '', 4, 'a b / Rome Oslo'],
  [['a', 'b', 'c'], ['Rome', 'Oslo'], '', 1, 'a / Rome'],
  [['a', 'b', 'c'], ['Rome', 'Oslo'], 'one', 2, 'a b c / Rome Oslo'],
  [['a', 'b'], ['Rome'], '', undefined, 'a b / Rome'],
])('%j in %j, making %s, at most %s pages: %s', (parts, chapters, makes, most, expected) => {
  const named = chapters.map((label) => ({ id: label, label }));
  const { partIds, chapterIds } = fitDefaultsToCeiling(parts, named, makes, most);
  expect(`${partIds.join(' ')} / ${chapterIds.join(' ')}`).toBe(expected);
});

test('the request takes the answers along', () => {
  const intake: Intake = {
    questions: [
      question('who', 'all kids', { required: true }),
      question('parts', 'intro quiz', { multiSelect: true }),
    ],
    features: [{ id: 'f', label: 'Search', descriptor: 'finds words' }],
    widgets: [
      { id: 'form', label: 'Form', descriptor: 'asks' },
      { id: 'unknown', label: 'U' },
    ],
  };
  // Nobody answers the parts question, so INTRO can reach the prompt only as a recommended
  // default, next to the given answer KIDS.
  intake.questions[1]!.options[0]!.recommended = true;
  // Features and widgets come after the spread, so they replace whatever the defaults hold for
  // them.
  const given = {
    ...defaultAnswers(intake, { ...NO_ANSWERS, answers: { who: 'kids' } }),
    features: { f: true },
    widgets: { form: true, unknown: true },
  };
  const prompt = enrichedPrompt('Plan a fair', intake, given);
  expect(prompt).toContain('Plan a fair\n\nBuild it with these choices:\n- who? KIDS\n- parts? INTRO\n\n');
  expect(prompt).toContain('Include these features:\n- Search: finds words\n\nWHAT TO MAKE');
  expect(prompt).toContain('exact HTML element in the page: <form data-lx-form="contact"></form>\n');
  // The widget was switched on, yet an id without a known element adds no line.
  expect(prompt).not.toContain('- U');
  // Every plain object inherits `toString`, so looking up a widget by id must not take an
  // inherited member for a known element.
  expect(intakeWidgetDirective([{ id: 'toString', label: '' }])).toBe('');
  expect(enrichedPrompt('Plan a fair', { questions: [] }, NO_ANSWERS)).toBe('Plan a fair');
});

// The answer becomes a paragraph of its own, set off by a blank line, with different wording for
// yes and no.
test.each([
  ['yes', 'COLLECT DATA: YES — the user wants what people put into this project SAVED.'],
  ['no', 'COLLECT DATA: NO — the user does NOT want anything saved.'],
])('whoever is asked whether answers are kept, and says "%s", gets just that', (said, told) => {
  const intake = { questions: [question('collect-responses', 'yes no')] };
  const given = { ...NO_ANSWERS, answers: { 'collect-responses': said } };
  expect(enrichedPrompt('Plan a fair', intake, given)).toContain(`\n\n${told}`);
});

// The service's name is kept if it mentions the topic, whatever the case or accents: "zurich" is
// found in "Zürich Guide". "City guide" doesn't mention Rome, so the topic wins. Without a topic
// the trimmed name is used.
test.each([
  ['Zürich Guide', 'zurich', 'Zürich Guide'],
  ['City guide', 'Rome', 'Rome'],
  ['', 'Rome', 'Rome'],
  [' City guide ', '', 'City guide'],
])('named "%s" by the service and about "%s", the folder is "%s"', (projectName, topic, expected) => {
  // The content-mode and video-type questions are answered too, but their answers must not be
  // taken for the topic.
  const questions = ['content-mode', 'video-type', 't'].map((id) => question(id, 'a', { required: true }));
  const answers = { 'content-mode': 'a', 'video-type': 'a' };
  const given = { ...NO_ANSWERS, answers, freeAnswers: { t: topic } };
  expect(deriveFolderName({ questions, projectName }, given)).toBe(expected);
});

test('unknown choices for a video or a sound are left out, and typed words are kept short', () => {
  const texts: Record<string, string> = {
    'video-voice': ' like a  sailor ',
    language: ' Plattdüütsch ',
    grades: '5',
    topic: 'the\n sea',
  };
  const given = { settled: { length: 'short', type: 'explainer', tone: 'calm' }, note: ' calm ' };
  const textOf = (id: string) => texts[id] ?? '';
  // The audience comes from the grades question, as the ids tried before it have no text. The
  // topic is put on one line, and the trimmed note follows on the next.
  const about = { audience: '5', topic: 'the sea\ncalm' };
  // "Other" is no known voice, so the typed words become the note: trimmed at the ends, with the
  // double space inside kept. The settled tone and the typed language have no place in the result.
  expect(videoKindAnswers({ ...given, textOf, picked: { 'video-voice': OTHER_OPTION_ID } })).toEqual({
    length: 'short',
    type: 'explainer',
    voiceNote: 'like a  sailor',
    ...about,
  });
});

test('questions with keys are asked in the person’s language', () => {
  const [plain, keyed] = [question('a', 'x'), question('b', 'x', { labelKey: 'k.b', short: 'B' })];
  // Returns key and default text together, so the expected label shows that both were handed over.
  const translate = (key: string, { defaultValue = '' } = {}) => `${key}:${defaultValue}`;
  const [first, second] = localizeKindQuestions([plain, keyed], translate);
  // A question without keys has to be the very same object, not an equal copy.
  expect(first).toBe(plain);
  expect(second).toMatchObject({ label: 'k.b:b?', short: 'B', options: [{ label: 'X' }] });
});
