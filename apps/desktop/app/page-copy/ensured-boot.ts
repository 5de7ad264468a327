// Forms of a page save through its reactive data runtime, which a script of the page must start. A page with forms and
// no such script is given one. The page runtime adds the same script to the live page.
import {
  BOOT_TEXT,
  bootsDataRuntime,
  ENSURED_BOOT_ATTR,
  LX_REACTIVE_FORM_ATTR,
} from '#shared/documents/form-markup.ts';
import { beforeChange } from './source-text.ts';

/** Whether a frame's report is about an element with a form, or about one that had it. */
export function tellsOfForms(report: object): boolean {
  const { elements = [], ...told } = report as { elements?: readonly object[] };
  return [told, ...elements].some((part) =>
    Object.values(part).some((value) => typeof value === 'string' && value.includes(REACTIVE_FORM)),
  );
}

/** Leaves the copy with exactly the boot script that it needs. */
export function reconcileEnsuredBoot(copy: Document): 'added' | 'removed' | 'unchanged' {
  const { body } = copy;
  if (!body) return 'unchanged';
  const inline = [...copy.querySelectorAll('script:not([src])')];
  const ensured = inline.filter((script) => script.hasAttribute(ENSURED_BOOT_ATTR));
  const startsItself = inline.some(
    (script) => !ensured.includes(script) && runs(script) && bootsDataRuntime(script.textContent),
  );
  if (startsItself || !copy.querySelector(FORM_MARKERS)) {
    if (!ensured.length) return 'unchanged';
    beforeChange(copy);
    for (const script of ensured) script.remove();
    return 'removed';
  }
  if (ensured.length) {
    if (ensured.length > 1) beforeChange(copy);
    for (const script of ensured.slice(1)) script.remove();
    return 'unchanged';
  }
  if (!copy.querySelector(BUILDER_FORM)) return 'unchanged';
  beforeChange(copy);
  const script = copy.createElement('script');
  script.setAttribute(ENSURED_BOOT_ATTR, '');
  script.textContent = BOOT_TEXT;
  body.append(script);
  return 'added';
}

/** What forms that use the runtime are known by; the second is on those that the editor built. */
const FORM_MARKERS = '[data-lx-model], [data-lx-save]';
const REACTIVE_FORM = LX_REACTIVE_FORM_ATTR;
const BUILDER_FORM = `[${REACTIVE_FORM}]`;

const SCRIPT_TYPES = /^\s*(|module|(text|application)\/(x-)?(java|ecma)script)\s*$/i;

function runs(script: Element): boolean {
  return SCRIPT_TYPES.test(script.getAttribute('type') ?? '');
}
