// A request about what is selected goes to the page's frame and comes back with the element. A script of the page can send
// the same message: only what was asked for here takes along what the person has attached, and runs with their own words.
import type { ElementAiContext } from '../../../editor/frame/menu-actions.ts';
import { type PageOpening, thisOpening } from '../../../editor/frame/page-opening.ts';
import { guardCreate } from '../../session/guests/guard-create.ts';
import { onAIPromptRun } from './prompt-run.ts';

/** So long may a busy page take to say what a request is about. */
const ANSWER_MS = 5000;

let asked: { prompt: string; page: PageOpening; at: number } | null = null;

/** Changes the part of the open page that is selected: its frame knows which. A guest may be asked for an account first. */
export function runOnTarget(prompt: string): void {
  const page = thisOpening();
  guardCreate(() => askFrame(prompt, page), 'ai-edit');
}

export function askFrame(prompt: string, page: PageOpening): void {
  if (page.send('ai-target:run', prompt)) asked = { prompt, page, at: performance.now() };
}

export function runFromFrame(prompt: string, context: ElementAiContext): void {
  const own = asked?.page.isOpen() && performance.now() - asked.at < ANSWER_MS ? asked.prompt : null;
  asked = null;
  // Shapes of drawings ask by themselves, about their drawing.
  if (own === null && /^(?:html|body)$/i.test(context.tagName)) return;
  onAIPromptRun(own ?? prompt, context, own === null ? null : []).catch(() => {});
}
