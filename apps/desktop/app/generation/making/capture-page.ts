// Lays out a quiz or a form that this computer's own model has written.
import { captureFormMarkup, captureQuizMarkup } from '#shared/device-ai/words/capture-markup.ts';
import type { CaptureSpec } from '#shared/device-ai/words/capture-page.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import css from './capture-page.css?raw';
import { madePageHtml } from './made-page.ts';

export interface CapturePageOptions {
  /** Also names the place where the answers go. */
  title: string;
  lang?: string;
  /** What the button says. */
  submit: string;
}

export function capturePageHtml(
  { kind, intro, questions, fields }: Omit<CaptureSpec, 'title' | 'submit'>,
  { title, lang = 'en', submit }: CapturePageOptions,
): string {
  const isQuiz = kind === 'quiz';
  const size = title.length > LONG_TITLE ? ' class="long"' : '';
  return madePageHtml({
    lang,
    title,
    css,
    body: [
      '<main>',
      '  <header>',
      `    <h1${size}>${escapeHtml(title)}</h1>`,
      intro && `    <p>${escapeHtml(intro)}</p>`,
      '  </header>',
      `  <form data-lx-${isQuiz ? 'quiz' : 'form'}="${escapeHtml(title)}">`,
      isQuiz ? captureQuizMarkup(questions) : captureFormMarkup(fields),
      `    <button type="submit">${escapeHtml(submit)}</button>`,
      '  </form>',
      '</main>',
    ],
  });
}

const LONG_TITLE = 40;
