/** On a published page: keeps what its forms are sent with that have no key of their own. The service knows the page by its address. */
import { FORM_ROUTES } from '#shared/documents/form-routes.ts';
import { fromStudent } from './class-ticket.ts';

export interface PageAnswers {
  /** Settles when the entry is stored; fails with the `status` of a refusal. */
  keep(entry: object): Promise<void>;
}

export const pageAnswers: PageAnswers = {
  async keep(entry) {
    const body = JSON.stringify({ pagePath: location.pathname, data: entry });
    const { ok, status } = await fetch(`/api/v1${FORM_ROUTES.answers}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
      // Somebody may leave the page right after sending.
      keepalive: body.length < 60_000,
      ...fromStudent(),
    });
    if (!ok) throw Object.assign(new Error(`HTTP ${status}`), { status });
  },
};
