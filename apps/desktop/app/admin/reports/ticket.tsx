// An opened ticket: what was written, how it stands, and the ways to whoever and whatever it is about.
import { type ReactNode, useState } from 'react';
import { TICKET_STATES, type TicketRecord, type TicketState } from '#shared/service/admin/tickets.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { useAction } from '../../core/service/use-action.ts';
import { Pill } from '../kit/pieces.tsx';
import { SectionLink } from '../kit/section-link.tsx';
import { adminFetch } from '../requests/admin-fetch.ts';
import { RepairPanel } from './repair.tsx';
import { webAddress } from './short-age.ts';
import { accountManagementLink, deepLinkFor, summaryFor, ticketAccountEmail } from './ticket-links.ts';
import { KIND_NAMES, STATE_NAMES, STATE_TONES } from './ticket-words.ts';
import { hasTypedRepair } from './typed-repairs.ts';

/** What names a page, or may name one. */
const ABOUT_PAGES = ['Page', 'Comment', 'CommentReport', 'Bug', 'SupportTicket'];

/**
 * Shows one ticket and lets staff change its state. It keeps no copy of the ticket: the pressed
 * state button follows `ticket.status`, so a change shows only once the parent, told by
 * `onChanged`, hands in a newer record.
 */
export function OpenTicket({ ticket, onChanged }: { ticket: TicketRecord; onChanged(): void }): ReactNode {
  const { publicId, kind, status, createdAt, askedAgainAt, text, sourceType, metadata } = ticket;
  // Read once, on mounting: a ticket with an unapplied repair opens with the panel already there.
  // The parent keys the pane by ticket, so another ticket starts with its own answer.
  const [isRepairing, setRepairing] = useState(() => hasTypedRepair(publicId));
  const source = deepLinkFor(ticket);
  // May be null although `email` isn't. The email is then shown as not confirmed, without a link
  // to an account.
  const account = accountManagementLink(ticket);
  const email = ticketAccountEmail(ticket);
  // Metadata comes with the report, so anything but an http or https address is dropped before it
  // can become a link.
  const address = webAddress(metadata?.url);
  const change = useAction(
    'ticket status',
    async (next: TicketState) => {
      // The id is encoded so that it stays a single segment of the path whatever characters it
      // has.
      const answer = await adminFetch(`/api/v1/sys-admin/tickets/${encodeURIComponent(publicId)}`, {
        method: 'PATCH',
        body: JSON.stringify({ status: next }),
      });
      // Thrown so that a refused change counts as a failure and its status ends up in the 'Failed:
      // …' words.
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
      // The server may keep another state than the one asked for. Asked for DONE and answered
      // OPEN, `now` differs from `next` and the notice appears. A body that can't be parsed
      // becomes null, `Object(null)` an empty object, and `now` falls back to `next`, so a change
      // that went through is not reported as doubtful.
      const { status: now = next } = Object(await answer.json().catch(() => null)) as { status?: TicketState };
      if (now !== next)
        showToast('There is more to read since you have opened it, so it stays open.', { kind: 'info' });
    },
    (failure) => `Failed: ${apiErr(failure)}`,
    { inNotice: true },
  );
  return (
    <>
      <header className="pst-head">
        <h2 dir="auto">{summaryFor(ticket)}</h2>
        <Pill tone={STATE_TONES[status]}>{STATE_NAMES[status]}</Pill>
      </header>
      <dl className="sa-facts">
        <dt>Kind</dt>
        <dd>{KIND_NAMES[kind] ?? kind}</dd>
        <dt>Ticket</dt>
        <dd>{publicId}</dd>
        <dt>Sent</dt>
        <dd>{new Date(createdAt).toLocaleString()}</dd>
        {askedAgainAt && (
          <>
            <dt>Last word</dt>
            <dd>{new Date(askedAgainAt).toLocaleString()}</dd>
          </>
        )}
        {email && (
          <>
            <dt>From</dt>
            <dd>
              {account ? (
                <SectionLink to={account} needs="isAdmin">
                  {email}
                </SectionLink>
              ) : (
                `${email} (not confirmed)`
              )}
            </dd>
          </>
        )}
        {address && (
          <>
            <dt>Address</dt>
            <dd>
              <a href={address}>{address}</a>
            </dd>
          </>
        )}
      </dl>
      {text && (
        <p className="sa-said" dir="auto">
          {text}
        </p>
      )}
      {source && (
        <p>
          <a className="sa-source" href={source}>
            {source.startsWith('/support') ? 'Open the whole report' : 'Open it in the app'}
          </a>
        </p>
      )}
      <div className="pst-buttons" role="group" aria-label="Status">
        {TICKET_STATES.map((next) => (
          <Button
            key={next}
            look={next === status ? 'primary' : 'outline'}
            aria-pressed={next === status}
            aria-disabled={change.isBusy}
            onClick={async () => {
              // Pressing the state that the ticket already has sends nothing. `onChanged` waits
              // for `run` and is left out when that answers with something falsy, so the ticket
              // and the list aren't asked for again after a change that didn't go through.
              if (next !== status && (await change.run(next))) onChanged();
            }}
          >
            {STATE_NAMES[next]}
          </Button>
        ))}
      </div>
      {ABOUT_PAGES.includes(sourceType) &&
        (isRepairing ? (
          <RepairPanel ticket={publicId} onRepaired={(words) => showToast(words, { kind: 'success' })} />
        ) : (
          <div>
            <Button look="outline" onClick={() => setRepairing(true)}>
              Repair the page…
            </Button>
          </div>
        ))}
    </>
  );
}
