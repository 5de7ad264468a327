// The help centre: a person's tickets and the form for a new one, or one ticket's thread.
import { ArrowLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { SupportTicket } from '#shared/service/support.ts';
import { useBranding } from '../../core/account/branding.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { isTextEntry } from '../../core/phone/typing.ts';
import { appVersion, fetchAppVersion } from '../../core/service/app-version.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { collectPresses, textOf } from '../../editor/view/page-presses.ts';
import { MarketingShell } from '../../marketing/frame/marketing-shell.tsx';
import { useVisitor } from '../../marketing/frame/visitor.ts';
import { ago } from './ago.ts';
import { NewTicketForm } from './new-ticket-form.tsx';
import { openTicket, useOpenTicket } from './open-ticket.ts';
import { SignedOutContact } from './signed-out-contact.tsx';
import { StatusPill } from './status-pill.tsx';
import { ThreadView } from './thread-view.tsx';
import { draftKey, goOnInReply, writeOn } from './ticket-drafts.ts';
import { fileTicket, readTicket, readTickets } from './ticket-requests.ts';
import './tickets.css';

/** An answer may come while somebody looks. */
const LOOKS_AGAIN_MS = 10_000;
/**
 * Ten minutes in milliseconds, the longest wait nextLookIn gives. A ticket reaches it after
 * resting for 100 minutes.
 */
const LOOKS_AT_LEAST_EVERY_MS = 10 * 60_000;

export function SupportPage(): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  // Runs again when the words or the brand's name change, so the title follows both.
  useEffect(() => {
    document.title = `${t('support.title')} · ${name}`;
  }, [t, name]);
  return (
    <MarketingShell testId="support">
      <div className="mk-wrap" data-narrow="">
        <HelpCentre />
      </div>
    </MarketingShell>
  );
}

/**
 * Picks the view from two things: who is visiting and which ticket the address names. Opening or
 * leaving a ticket therefore means changing the address, not setting state here.
 */
function HelpCentre(): ReactNode {
  const visitor = useVisitor();
  const ticket = useOpenTicket();
  // Kept above both views, because filing replaces the list with the ticket and state inside
  // TicketList would be lost with it.
  const [justFiled, setJustFiled] = useState<string | null>(null);
  // Until it is known who is there, neither the tickets nor the way to sign in is shown.
  if (!visitor) return <Skeleton h={240} />;
  if (visitor.kind === 'anonymous') return <SignedOutContact />;
  // The key mounts each ticket anew, so an enlarged picture isn't carried over and ReplyForm's
  // effect on mounting runs for each.
  return ticket ? (
    <OpenTicket key={ticket} ticket={ticket} person={visitor.id} isNew={ticket === justFiled} />
  ) : (
    <TicketList person={visitor.id} onFiled={setJustFiled} />
  );
}

function TicketList({ person, onFiled }: { person: string; onFiled(ticket: string): void }): ReactNode {
  const { t } = useTranslation();
  // Compares with true, so a missing user or flag counts as not staff.
  const isStaff = useStore(session, ({ user }) => user?.isSupport === true || user?.isAdmin === true);
  const tickets = useAnswer('tickets', person, readTickets, t('support.listFailed'));
  // The version isn't waited for. void matters: React would take a returned promise for the
  // effect's clean-up.
  useEffect(() => void fetchAppVersion(), []);
  // The visitor can pass for signed in while the service answers 401; the way to sign in is then
  // shown in place of the list.
  if (isSignedOut(tickets.reason)) return <SignedOutContact />;
  return (
    <>
      <h1 className="mk-heading">{t('support.title')}</h1>
      <p className="mk-lede">{t('support.lede')}</p>
      {isStaff && (
        <a className="mk-link hc-staff" href="/support/bugs">
          Reported bugs
        </a>
      )}
      <Unread {...tickets} />
      {tickets.answer === undefined && tickets.isBusy && <Skeleton h={120} />}
      {tickets.answer !== undefined && tickets.answer.length > 0 && (
        <section className="hc-section">
          <h2>{t('support.yours')}</h2>
          <ul className="hc-list" data-testid="ticket-list">
            {tickets.answer.map((ticket) => (
              <TicketRow key={ticket.publicId} ticket={ticket} />
            ))}
          </ul>
        </section>
      )}
      <section className="hc-section">
        <h2>{t('support.new')}</h2>
        <NewTicketForm
          draft={draftKey(person, null)}
          appVersion={appVersion()}
          onFile={fileTicket}
          onFiled={(publicId) => {
            const reply = draftKey(person, publicId);
            // Runs after forgetSent, so only words added during sending are left to move. It comes
            // before openTicket, so that the reply field finds them on its first render.
            goOnInReply(draftKey(person, null), reply);
            // Somebody still in a field may go on typing while this form gives way to the reply.
            // Those letters are added to the reply's draft. The focus has to be checked before
            // openTicket, which takes the field away.
            if (isTextEntry(document.activeElement))
              collectPresses('', (presses) => writeOn(reply, textOf(presses)));
            // Before openTicket, so that the ticket mounts with isNew already true; ReplyForm
            // looks at it only once, on mounting.
            onFiled(publicId);
            openTicket(publicId);
          }}
        />
      </section>
    </>
  );
}

function TicketRow({ ticket }: { ticket: SupportTicket }): ReactNode {
  const { t } = useTranslation();
  const { publicId, subject, status, updatedAt } = ticket;
  return (
    <li>
      <a
        href={`/support/${encodeURIComponent(publicId)}`}
        onClick={(event) => {
          // With one of these keys held the browser follows the href itself, usually into a new
          // tab or window. A plain click changes the address without loading the page.
          if (event.metaKey || event.ctrlKey || event.shiftKey) return;
          event.preventDefault();
          openTicket(publicId);
        }}
      >
        <span className="hc-subject" dir="auto">
          {subject}
        </span>
        <StatusPill small status={status} label={t(`support.status.${status}`)} />
        <time dateTime={updatedAt}>{ago(updatedAt, t)}</time>
        <ChevronRight size={16} aria-hidden="true" />
      </a>
    </li>
  );
}

function OpenTicket(props: { ticket: string; person: string; isNew: boolean }): ReactNode {
  const { ticket: name, person, isNew } = props;
  const { t } = useTranslation();
  // The key holds person and ticket, so two people's answers for the same ticket have different
  // keys.
  const ticket = useAnswer(
    'ticket',
    `${person} ${name}`,
    (signal) => readTicket(name, signal),
    (failure) => t(statusOf(failure) === 404 ? 'support.noSuchTicket' : 'support.ticketFailed'),
    {
      againMs: (answer) => {
        // Whoever answers hears at once that the person has written more.
        if (answer.askedBy !== undefined) return LOOKS_AGAIN_MS;
        // Of the person's own tickets only an open one gets a next look; with another status the
        // result is null.
        return answer.status === 'open' ? nextLookIn(answer) : null;
      },
    },
  );
  if (isSignedOut(ticket.reason)) return <SignedOutContact />;
  /** Somebody else's lies in the staff's list. */
  const leave = (): void => {
    // askedBy is undefined before the answer is there, too, so leaving early leads to the person's
    // own list.
    if (ticket.answer?.askedBy === undefined) openTicket(null);
    else location.assign(`/sys-admin/tickets?ticket=${encodeURIComponent(name)}`);
  };
  return (
    <>
      <button type="button" className="mk-link hc-back" onClick={leave}>
        <ArrowLeft size={16} aria-hidden="true" />
        {t('support.back')}
      </button>
      <Unread {...ticket} />
      {ticket.answer === undefined && ticket.isBusy && <Skeleton h={240} />}
      {ticket.answer !== undefined && (
        <ThreadView
          ticket={ticket.answer}
          draft={draftKey(person, name)}
          isNew={isNew}
          onChanged={ticket.again}
        />
      )}
    </>
  );
}

/** The longer a ticket has lain, the less an answer is a matter of seconds. */
function nextLookIn({ updatedAt }: SupportTicket): number {
  // An unreadable date gives NaN, which becomes 0 and so the shortest wait. A date ahead of this
  // clock gives a negative number, which the lower bound below catches.
  const rested = Date.now() - Date.parse(updatedAt) || 0;
  // A tenth of the rest, within bounds: one minute gives 6 s, raised to 10 s; five minutes give 30
  // s; a day gives 144 minutes, cut to ten.
  return Math.min(Math.max(rested / 10, LOOKS_AGAIN_MS), LOOKS_AT_LEAST_EVERY_MS);
}

/**
 * 401 is HTTP's answer to a request without valid sign-in.
 */
const isSignedOut = (reason: unknown): boolean => statusOf(reason) === 401;
