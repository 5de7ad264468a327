/** The placeholder of an element that Vyr makes, as it stands in the page and is saved with it. */
import {
  newPendingId,
  PENDING_ATTR,
  PENDING_DATASET_ATTR,
  PENDING_ID_ATTR,
  PENDING_SOURCE_ATTR,
} from '#shared/page/making/pending-block.ts';
import { buildSignatureBlock } from '../../editing/document-tools/signing.ts';

export interface PendingOptions {
  kind: string;
  description: string;
  dataset?: string | undefined;
  source?: string | undefined;
}

/** Not yet in the page. A line to sign needs nobody to make it: it is there at once. */
export function createPendingElement(doc: Document, options: PendingOptions, onSlide = false): HTMLElement {
  const { kind, description, dataset, source } = options;
  if (kind === 'signature') return buildSignatureBlock(doc, description);
  const block = doc.createElement(onSlide ? 'div' : 'figure');
  block.setAttribute(PENDING_ATTR, kind);
  block.setAttribute(PENDING_ID_ATTR, newPendingId());
  if (dataset) block.setAttribute(PENDING_DATASET_ATTR, dataset);
  if (source) block.setAttribute(PENDING_SOURCE_ATTR, source);
  const words = doc.createElement(onSlide ? 'p' : 'figcaption');
  words.textContent = description;
  block.append(words);
  return block;
}

export function captionOf(block: Element): HTMLElement | null {
  return block.querySelector<HTMLElement>(':scope > figcaption, :scope > p');
}

/** What the element is to be, in the person's words. */
export function describedAs(block: Element): string {
  return (captionOf(block)?.textContent ?? '').replace(/\s+/g, ' ').trim();
}

export function blockWithPendingId(id: string): HTMLElement | null {
  return document.querySelector<HTMLElement>(`[${PENDING_ATTR}][${PENDING_ID_ATTR}="${CSS.escape(id)}"]`);
}
