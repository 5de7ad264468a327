// What the folder of a new project is called: the service's name for it, or what the person says that it is about.
import type { Intake, IntakeAnswers } from '#shared/service/intake.ts';
import { VIDEO_QUESTIONS } from '#shared/service/video-questions.ts';
import { OTHER_OPTION_ID, PRESENTATION_CONTENT_MODE_QID, picksOf } from './chips.ts';

/** How long a video is, and how much text there is on slides, says nothing of what they are about. */
const ABOUT_THE_FORM = [PRESENTATION_CONTENT_MODE_QID, ...VIDEO_QUESTIONS.map(({ id }) => id)];

export function deriveFolderName(intake: Intake | null, given: IntakeAnswers): string {
  const base = intake?.projectName?.trim() ?? '';
  const question = intake?.questions.find(({ id, required }) => required && !ABOUT_THE_FORM.includes(id));
  if (!question) return base;
  const picks = picksOf(question, given);
  const labels = picks.flatMap((pick) => question.options.find((option) => option.id === pick)?.label ?? []);
  const other = picks.includes(OTHER_OPTION_ID) ? given.otherAnswers[question.id]?.trim() : '';
  const topic = given.freeAnswers[question.id]?.trim() || other || labels.slice(0, 2).join(', ');
  if (!topic || !base) return topic || base;
  return plain(base).includes(plain(topic)) ? base : topic;
}

/** Without case and accents. */
function plain(text: string): string {
  return text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();
}
