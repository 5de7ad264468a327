/** Where a form sends its answers by itself. */

/** The address of another site to which this press of a button sends the form; null when it stays here. */
export function otherSiteOf(form: HTMLFormElement, submitter: HTMLElement | null): string | null {
  const by = submitter?.matches('button, input') ? submitter : null;
  const action = by?.getAttribute('formaction') ?? form.getAttribute('action');
  if (!action || !URL.canParse(action, document.baseURI)) return null;
  const { origin, href, protocol } = new URL(action, document.baseURI);
  // A page that sends by a script of its own says so by "javascript:void(0)".
  return origin === location.origin || protocol === 'javascript:' ? null : href;
}

/** Another site's answer comes in a window of its own, as its pages do: here it would take the place of the page. */
export function answerBesidePage({ target, submitter }: SubmitEvent): void {
  if (!(target instanceof HTMLFormElement)) return;
  const by = submitter instanceof HTMLButtonElement || submitter instanceof HTMLInputElement ? submitter : null;
  const frame = by?.hasAttribute('formtarget') ? by.formTarget : target.getAttribute('target');
  if ((frame && frame !== '_self') || !otherSiteOf(target, by)) return;
  const asked = target.getAttribute('target');
  target.target = '_blank';
  setTimeout(() => {
    if (asked === null) target.removeAttribute('target');
    else target.setAttribute('target', asked);
  });
}
