/** Where a form sends its answers by itself. */

/** The address of another site to which this press of a button sends the form; null when it stays here. */
export function otherSiteOf(form: HTMLFormElement, submitter: HTMLElement | null): string | null {
  const by = submitter?.matches('button, input') ? submitter : null;
  const action = by?.getAttribute('formaction') ?? form.getAttribute('action');
  if (!action || !URL.canParse(action, document.baseURI)) return null;
  const { origin, href } = new URL(action, document.baseURI);
  return origin === location.origin ? null : href;
}
