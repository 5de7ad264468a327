/**
 * Makes markup from outside safe to put into the page: nothing in it runs, and no address in it starts a script.
 * Equations keep their source, and embedded pages stay.
 */
import DOMPurify from 'dompurify';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { HANDLERS_ATTR, IMG_AUTHORED_SRC_ATTR } from '../operations/taken-attributes.ts';

export interface SanitizeOptions {
  /** Only the runtime's own marks are taken out; scripts stay. */
  keepScripts?: boolean;
}

export function sanitizeAIHtml(html: string, options: SanitizeOptions = {}): string {
  if (options.keepScripts) return stripTransientEditorChrome(html);
  purifier ??= makePurifier();
  return stripTransientEditorChrome(purifier.sanitize(html, RULES));
}

const RULES = {
  ADD_TAGS: ['iframe', 'semantics', 'annotation', 'mjx-container', 'mjx-assistive-mml'],
  ADD_ATTR: ['encoding', 'display', 'target', 'allow', 'allowfullscreen', 'frameborder', 'contenteditable'],
  FORBID_TAGS: ['object', 'embed', 'base', 'meta', 'link'],
  // Of the editor's marks, the last two would give back events and markup that nobody has looked at.
  FORBID_ATTR: ['srcdoc', HANDLERS_ATTR, ENTERING_ATTR],
  FORCE_BODY: true,
};

/** Stands in the place of an address that would run a script, so that the link is still there to be mended. */
const BLOCKED = '#blocked';
const ADDRESS_ATTRS = new Set([
  'href',
  'src',
  'action',
  'formaction',
  'xlink:href',
  'poster',
  IMG_AUTHORED_SRC_ATTR,
]);

let purifier: typeof DOMPurify | null = null;

function makePurifier(): typeof DOMPurify {
  const own = DOMPurify(window);
  own.addHook('uponSanitizeAttribute', (_el, attribute) => {
    if (ADDRESS_ATTRS.has(attribute.attrName) && runsScript(attribute.attrValue)) attribute.attrValue = BLOCKED;
  });
  return own;
}

/** Browsers pass over white space and control characters in the name of a scheme. */
function runsScript(address: string): boolean {
  return /^(javascript|vbscript|data:text|data:application)/i.test(address.replace(/[\s\p{Cc}]/gu, ''));
}
