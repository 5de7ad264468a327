/** Which forms ask people for answers, and which only choose what the page shows. */

/** A search, a choice of another page, and what a script of the page reads from its address get there by themselves. */
export function isMeant(form: HTMLFormElement, submitter: HTMLElement | null): boolean {
  const method = submitter?.getAttribute('formmethod') ?? form.getAttribute('method') ?? '';
  if (method.toLowerCase() === 'post' || form.querySelector(PERSONAL)) return true;
  const isSearch = form.closest('search, [role="search"]') ?? form.querySelector(SEARCHED);
  const isRead = [...document.scripts].some(({ textContent }) => READS_ADDRESS.test(textContent));
  return !isSearch && !isRead && !actionOf(form, submitter);
}

const SEARCHED = 'input:is([type="search" i], [name="q" i], [name="s" i], [name="query" i], [name="search" i])';
const READS_ADDRESS = /location\.search|URLSearchParams/;

/** What people would send to somebody. */
const PERSONAL =
  'textarea, input:is([type="email" i], [type="tel" i], [type="file" i], [autocomplete*="name" i], [name*="name" i], [id*="name" i])';

/** The other page that the form names; empty for its own. */
export function actionOf(form: HTMLFormElement, submitter: HTMLElement | null): string {
  const action = submitter?.getAttribute('formaction') ?? form.getAttribute('action') ?? '';
  const url = URL.parse(action, document.baseURI);
  return url?.origin === location.origin && url.pathname !== location.pathname ? action : '';
}
