// What the person has chosen, as instructions for whoever builds it.
import { DECLARED_FORM_ATTR } from '#shared/documents/form-markup.ts';
import { collectDirective } from '#shared/page/making/collect-directive.ts';
import type { Intake, IntakeAnswers, IntakeFeature, IntakeQuestion } from '#shared/service/intake.ts';
import { answerParts, answerText } from '../../create/intake/answers.ts';
import { COLLECT_RESPONSES_QID } from './chips.ts';

/** The questions whose answers are the parts and the chapters of what is made. */
export const PARTS_QID = 'parts';
export const CHAPTERS_QID = 'chapters';

export interface ChosenPart {
  label: string;
  /** Such as "presentation". */
  outputType?: string;
}

/** The elements that the program brings to life on any page. */
const WIDGETS: Readonly<Record<string, string>> = {
  form: `<form ${DECLARED_FORM_ATTR}="contact"></form>`,
};
/** "12" and "3 chapters" say how many, and name none. "2024" and "1848 revolutions" name a year. */
const ONLY_A_COUNT = /^\d{1,3}(?:\s+\S+)?$/;

/** The request with everything that was answered. */
export function enrichedPrompt(prompt: string, intake: Intake, given: IntakeAnswers): string {
  const { questions, features = [], widgets = [], makes, projectName, outputKind } = intake;
  const partsOf = (id: string) =>
    questions.filter((question) => question.id === id).flatMap((question) => answerParts(question, given));
  const choices = questions.flatMap((question) => {
    const answer = answerText(question, given);
    return answer ? [`- ${question.label.trim()} ${answer}`] : [];
  });
  const wanted = features.filter(({ id }) => given.features[id]);
  const lines = (title: string, list: string[]) => (list.length > 0 ? [title, ...list].join('\n') : '');
  const collects = given.answers[COLLECT_RESPONSES_QID] ?? intake.settled?.[COLLECT_RESPONSES_QID];
  return (
    [
      prompt,
      lines('Build it with these choices:', choices),
      lines(
        'Include these features:',
        wanted.map(({ label, descriptor }) => `- ${label}: ${descriptor ?? ''}`.trimEnd()),
      ),
      whatToMakeDirective(partsOf(PARTS_QID), partsOf(CHAPTERS_QID), makes, projectName, outputKind),
      collects && collectDirective(collects.toUpperCase()),
    ]
      .filter(Boolean)
      .join('\n\n') + intakeWidgetDirective(widgets.filter(({ id }) => given.widgets[id]))
  );
}

/** Empty without parts. With `makes` "one" they are the contents of one thing for each chapter, else pages of their own. */
export function whatToMakeDirective(
  chosen: readonly (string | ChosenPart)[],
  chapters: readonly string[] = [],
  makes = '',
  name = '',
  outputType = '',
): string {
  const parts = chosen
    .map((part) => (typeof part === 'string' ? { label: part } : part))
    .map((part: ChosenPart) => ({ ...part, label: part.label.trim() }))
    .filter(({ label }) => label);
  if (parts.length === 0) return '';
  const named = chapters.map((chapter) => chapter.trim()).filter((one) => one && !ONLY_A_COUNT.test(one));
  const listed = (lines: string[]) => lines.map((line) => `- ${line}`).join('\n');

  if (makes === 'one') {
    const contents = parts.map(({ label }) => label).join('; ');
    const things = named.length > 0 ? named : [name.trim() || 'It'];
    const what = named.length > 0 ? 'ONE thing per chosen chapter' : 'ONE thing';
    const lines = things.map((thing) => `${thing}${typeTag(outputType)}: ${contents}`);
    return `WHAT TO MAKE — ${what}; the parts the person ticked are its contents, not separate pages:\n${listed(lines)}`;
  }
  const pages = parts.map((part) => part.label + typeTag(part.outputType));
  const lines =
    named.length > 0 ? named.flatMap((chapter) => pages.map((page) => `${chapter} — ${page}`)) : pages;
  return `WHAT TO MAKE — the parts the person chose to include (make no page for anything they did not choose):\n${listed(lines)}`;
}

/** Leaves out what this program doesn't know. */
export function intakeWidgetDirective(widgets: readonly IntakeFeature[]): string {
  const known = widgets.filter(({ id }) => Object.hasOwn(WIDGETS, id));
  if (known.length === 0) return '';
  const lines = known.map(
    ({ id, label, descriptor = '' }) =>
      `- ${label}: ${descriptor}\n  Place this exact HTML element in the page: ${WIDGETS[id]}\n`,
  );
  return `\n\nIncorporate these Lumivex built-in widgets directly in the generated HTML (place them in a natural spot in the layout):\n${lines.join('')}`;
}

/** Drops chapters and then parts from the end until the build makes no more pages than it may. One of each always stays. */
export function fitDefaultsToCeiling(
  partIds: readonly string[],
  chapters: readonly { id: string; label: string }[],
  makes: string | undefined,
  mostPages: number | undefined,
): { partIds: string[]; chapterIds: string[] } {
  const parts = [...partIds];
  const kept = [...chapters];
  const pages = (): number => {
    const named = kept.filter(({ label }) => label.trim() && !ONLY_A_COUNT.test(label.trim())).length;
    return Math.max(1, named) * (makes === 'one' ? 1 : parts.length);
  };
  if (mostPages) {
    while (kept.length > 1 && pages() > mostPages) kept.pop();
    while (parts.length > 1 && pages() > mostPages) parts.pop();
  }
  return { partIds: parts, chapterIds: kept.map(({ id }) => id) };
}

/** What is picked before the person has picked anything: whatever the service recommends. */
export function defaultAnswers({ questions, makes, mostPages }: Intake, given: IntakeAnswers): IntakeAnswers {
  const recommended = (question: IntakeQuestion | undefined) =>
    question?.options.filter((option) => option.recommended === true) ?? [];
  const ofId = (id: string) => recommended(questions.find((question) => question.id === id));
  const fitting = fitDefaultsToCeiling(
    ofId(PARTS_QID).map(({ id }) => id),
    ofId(CHAPTERS_QID),
    makes,
    mostPages,
  );
  const next = { ...given, answers: { ...given.answers }, multiAnswers: { ...given.multiAnswers } };
  for (const question of questions) {
    const { id, multiSelect } = question;
    const all = recommended(question).map((option) => option.id);
    const picks = { [PARTS_QID]: fitting.partIds, [CHAPTERS_QID]: fitting.chapterIds }[id] ?? all;
    if (picks.length === 0 || id in next.answers || id in next.multiAnswers) continue;
    if (multiSelect) next.multiAnswers[id] = picks;
    else next.answers[id] = picks[0]!;
  }
  return next;
}

function typeTag(outputType = ''): string {
  return outputType ? ` [${outputType.toUpperCase()}]` : '';
}
