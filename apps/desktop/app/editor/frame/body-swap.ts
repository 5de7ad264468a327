// Puts another body into a document that the shell can reach itself. What the page runtime added to the page stays.
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { authoredBodySignature } from '../../page-copy/authored-signature.ts';

export type BodySwapOutcome =
  | 'no-document'
  /** A reader would see no difference. */
  | 'unchanged'
  | 'swapped';

/** Neither the head nor the body's own attributes change. */
export function swapBody(frameDocument: Document, next: Document): BodySwapOutcome {
  const { body } = frameDocument;
  if (!next.body || !body) return 'no-document';
  if (saysTheSame(body, next.body)) return 'unchanged';
  const chrome = [...body.querySelectorAll(`[${OVERLAY_ATTR}]`)].filter(
    (el) => !el.parentElement?.closest(`[${OVERLAY_ATTR}]`),
  );
  for (const el of chrome) el.remove();
  // biome-ignore lint/plugin: the document's own frame, in which its scripts may run.
  body.innerHTML = next.body.innerHTML;
  body.append(...chrome);
  return 'swapped';
}

function saysTheSame(body: Element, next: Element): boolean {
  return body.innerHTML === next.innerHTML || authoredBodySignature(body) === authoredBodySignature(next);
}
