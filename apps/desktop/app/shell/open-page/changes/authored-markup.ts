// Looks an element of the live page up in the shell's copy: what its author wrote, and whether a script of the page
// draws what is in it.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import { holdersOf, soleHolder } from '../../../page-copy/id-index.ts';
import { idFromOuterHTML } from '../../../page-copy/replace-element.ts';
import type { SourceDocument } from '../../../page-copy/source-document.ts';

/** The authored markup of a live element, or the given markup where the copy has not exactly one such element. */
export function authoredOuterHTML(liveHtml: string, source: SourceDocument | null): string {
  if (!source || !liveHtml || /^\s*<(?:body|html|!doctype)\b/i.test(liveHtml)) return liveHtml;
  // Of a long element only the beginning may be given: its first tag names it.
  const first = inertTemplate(liveHtml).content.firstElementChild;
  const el = soleHolder(source.doc, (first && elementIdOf(first)) ?? '');
  return el ? markupOf(el) : liveHtml;
}

/**
 * An element without words of its own that a script of the page knows by its `id`: what stands in it on the live page
 * is the script's work, and no edit.
 */
export function isScriptOwnedEdit(source: SourceDocument | null, updatedHtml: string): boolean {
  if (!source || !updatedHtml) return false;
  const [el] = holdersOf(source.doc, idFromOuterHTML(updatedHtml) ?? '');
  if (!el?.id || el.textContent?.trim()) return false;
  const named = new RegExp(`['"\`#]${escaped(el.id)}(?![\\w-])`);
  const scripts = source.doc.querySelectorAll('script:not([src])');
  return [...scripts].some((script) => named.test(script.textContent ?? ''));
}

function escaped(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
