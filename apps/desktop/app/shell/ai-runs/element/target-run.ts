// A request about what is selected goes to the page's frame and comes back with the element. A script of the page can send
// the same message: only what was asked for here takes along what the person has attached, and runs with their own words. All else needs a
// press of theirs.
// When nothing comes of it, whoever has sent it gets it back.
import { TARGET_REQUEST_MAX } from '#shared/frame/ai-edit.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import type { ElementAiContext } from '../../../editor/frame/menu-actions.ts';
import { type PageOpening, thisOpening } from '../../../editor/frame/page-opening.ts';
import { ifPressed } from '../../../editor/frame/pressed-in-page.ts';
import { guardCreate } from '../../session/guests/guard-create.ts';
import { onAIPromptRun } from './prompt-run.ts';

/** So long may a busy page take to say what a request is about. */
export const ANSWER_MS = 5000;

interface Asked {
  prompt: string;
  page: PageOpening;
  giveBack(): void;
  /** The person has it again. The page may still say what it was about, and then it must not run as well. */
  isGivenBack: boolean;
}

let asked: Asked[] = [];

/** Changes the part of the open page that is selected: its frame knows which. A guest may be asked for an account first. */
export function runOnTarget(prompt: string, giveBack = () => {}): void {
  const page = thisOpening();
  guardCreate(() => askFrame(prompt, page, giveBack), 'ai-edit');
}

export function askFrame(prompt: string, page: PageOpening, giveBack = () => {}): void {
  if (!page.send('ai-target:run', prompt)) {
    giveBack();
    return;
  }
  const mine = { prompt, page, giveBack, isGivenBack: false };
  asked = [...asked.filter((one) => !one.isGivenBack || one.page.isOpen()), mine];
  setTimeout(() => {
    if (!asked.includes(mine)) return;
    mine.isGivenBack = true;
    showToast(t('aiStatus.elementGone'), { kind: 'info' });
    giveBack();
  }, ANSWER_MS);
}

export function runFromFrame(prompt: string, context: ElementAiContext): void {
  // Another page answers nothing that was asked of this one.
  const answered = asked.filter(
    (one) => one.page.isOpen() && one.prompt.trim().slice(0, TARGET_REQUEST_MAX) === prompt,
  );
  const own = answered.find(({ isGivenBack }) => !isGivenBack) ?? answered[0];
  asked = asked.filter((one) => one !== own);
  if (own?.isGivenBack) return;
  if (own) {
    onAIPromptRun(own.prompt, context, [], own.giveBack).catch(() => own.giveBack());
    return;
  }
  // Shapes of drawings ask by themselves, about their drawing.
  if (/^(?:html|body)$/i.test(context.tagName)) return;
  const page = thisOpening();
  ifPressed(() => {
    if (page.isOpen()) onAIPromptRun(prompt, context, null).catch(() => {});
  });
}
