// The staff's one queue of everything that people report. A ticket opens beside it.
import { type ReactNode, useRef } from 'react';
import type { TicketRecord, TicketState } from '#shared/service/admin/tickets.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { OpenPane } from '../../core/staff/open-pane.tsx';
import { StaffRow } from '../../core/staff/staff-row.tsx';
import { Filter } from '../kit/filter.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { Pill } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import { enumCodec, idCodec, useUrlState } from '../requests/url-state.ts';
import { ReportRows, useReportList } from './report-list.tsx';
import { ago } from './short-age.ts';
import { OpenTicket } from './ticket.tsx';
import { summaryFor } from './ticket-links.ts';
import { KIND_NAMES, PRODUCT_NAMES, STATE_NAMES, STATE_TONES } from './ticket-words.ts';

/**
 * Shows the queue as a filtered list and, beside it, the ticket that was chosen. Filters and the
 * open ticket are kept in the address; the filters go to the server as part of the list's request.
 * List and ticket are asked for again separately, and a change made in the pane refreshes both.
 * The `opened` ref tells a first reading from a repeated one, so it has to be cleared before any
 * request that should count as reading.
 */
const TICKETS = '/api/v1/sys-admin/tickets';
/**
 * Both the limit sent to the server and the length at which the note about older tickets appears,
 * so the two can't drift apart.
 */
const MOST = 50;
const kindCodec = enumCodec(['', ...Object.keys(KIND_NAMES)], '');
const statusCodec = enumCodec(['', ...(Object.keys(STATE_NAMES) as TicketState[])], '');
const productCodec = enumCodec(['', ...Object.keys(PRODUCT_NAMES)], '');

export function SysAdminTickets(): ReactNode {
  const [kind, setKind] = useUrlState('kind', kindCodec);
  const [status, setStatus] = useUrlState('status', statusCodec);
  const [product, setProduct] = useUrlState('product', productCodec);
  const [open, setOpen] = useUrlState('ticket', idCodec, { push: true });
  // A filter nobody has set spreads nothing, so its name is left out altogether. With only the
  // kind BUG chosen the query is 'kind=BUG&limit=50'. The same text ends up in `url`, which is
  // also the key of `ReportRows`: other filters mount it anew, so rows held steady for the old
  // ones don't linger.
  const query = new URLSearchParams({
    ...(kind && { kind }),
    ...(status && { status }),
    ...(product && { product }),
    limit: String(MOST),
  });
  const url = `${TICKETS}?${query}`;
  const list = useReportList<TicketRecord>(url);
  /** What somebody has opened: asked for again by itself, it isn't read again. */
  const opened = useRef<string | null>(null);
  const ticket = useAnswer(
    'ticket',
    open,
    async (signal) => {
      // The first request for a ticket goes without the mark, later ones for the same ticket with
      // '?again'. Going from T-1 to T-2 makes the two differ, so T-2 begins without it.
      const again = opened.current === open ? '?again' : '';
      const route = `${TICKETS}/${encodeURIComponent(open!)}${again}`;
      const found = await api<TicketRecord>('GET', route, undefined, signal);
      // Set only when the answer has arrived. After a failed first request the next one still goes
      // without the mark, as nobody has seen the ticket yet.
      opened.current = open;
      return found;
    },
    apiErr,
    // People write on while the staff are mending what they have read.
    { againMs: () => 20_000 },
  );
  return (
    <div className="pst-section">
      <LiveHead title="Tickets" live={list} />
      <div className="pst-board" data-open={open ? '' : undefined}>
        <div className="pst-list">
          <div className="pst-bar">
            <Filter label="Kind" options={KIND_NAMES} chosen={kind} onChoose={setKind} />
            <Filter label="Status" options={STATE_NAMES} chosen={status} onChoose={setStatus} />
            <Filter label="Product" options={PRODUCT_NAMES} chosen={product} onChoose={setProduct} />
          </div>
          <ReportRows key={url} list={list} empty="There are no tickets here.">
            {(rows, isGone) => (
              <ul className="pst-rows" aria-label="Tickets">
                {rows.map((row) => (
                  <li key={row.publicId} inert={isGone(row)}>
                    <StaffRow
                      title={summaryFor(row)}
                      facts={
                        <>
                          {row.text && <span className="sa-first-words">{row.text}</span>}
                          {factsOf(row)}
                        </>
                      }
                      badge={<Pill tone={STATE_TONES[row.status]}>{STATE_NAMES[row.status]}</Pill>}
                      isOpen={row.publicId === open}
                      onOpen={() => {
                        // Pressing a row counts as reading, also for a ticket that was opened
                        // before: the next request for it goes without the mark.
                        opened.current = null;
                        setOpen(row.publicId);
                      }}
                    />
                  </li>
                ))}
              </ul>
            )}
          </ReportRows>
          {list.data?.items?.length === MOST && (
            <small>These are the newest {MOST}. There may be older ones: filters lead to them.</small>
          )}
        </div>
        {open && (
          <OpenPane key={open} name={`Ticket ${open}`} record={ticket} onClose={() => setOpen(null)}>
            {(record) => (
              <OpenTicket
                ticket={record}
                onChanged={() => {
                  // Cleared before `ticket.again()`, because the request looks at the ref when it
                  // starts. In the other order the ticket would be fetched as a mere repeat,
                  // although whoever has just decided on it gets to read what is new.
                  opened.current = null;
                  list.refresh();
                  void ticket.again();
                }}
              />
            )}
          </OpenPane>
        )}
      </div>
    </div>
  );
}

/**
 * The age counts from the last time the person wrote, if there was one: a ticket sent three days
 * ago and written to again two hours ago says '2h', not '3d'. A kind or product without a name is
 * shown as it came.
 */
function factsOf({ kind, publicId, product, createdAt, askedAgainAt }: TicketRecord): string {
  const name = KIND_NAMES[kind] ?? kind;
  return `${name} · ${PRODUCT_NAMES[product] ?? product} · ${ago(askedAgainAt ?? createdAt)} · ${publicId}`;
}
