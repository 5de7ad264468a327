// Looks an element of the live page up in the shell's copy: what its author wrote, and whether a script of the page
// draws what is in it.
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import { idFromOuterHTML } from '../../../page-copy/replace-element.ts';
import type { SourceDocument } from '../../../page-copy/source-document.ts';

/** The authored markup of a live element, or the given markup where the copy has not exactly one such element. */
export function authoredOuterHTML(liveHtml: string, source: SourceDocument | null): string {
  if (!source || !liveHtml || /^\s*<(?:body|html|!doctype)\b/i.test(liveHtml)) return liveHtml;
  const id = idFromOuterHTML(liveHtml);
  const [el, ...more] = id ? elementsHolding(source.doc, id) : [];
  return el && more.length === 0 ? markupOf(el) : liveHtml;
}

/**
 * An element without words of its own that a script of the page knows by its `id`: what stands in it on the live page
 * is the script's work, and no edit.
 */
export function isScriptOwnedEdit(source: SourceDocument | null, updatedHtml: string): boolean {
  const id = source && updatedHtml ? idFromOuterHTML(updatedHtml) : null;
  const el = id ? elementsHolding(source!.doc, id)[0] : undefined;
  if (!el?.id || el.textContent?.trim()) return false;
  const named = new RegExp(`['"\`#]${escaped(el.id)}(?![\\w-])`);
  return [...source!.doc.querySelectorAll('script:not([src])')].some((script) =>
    named.test(script.textContent ?? ''),
  );
}

function escaped(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
