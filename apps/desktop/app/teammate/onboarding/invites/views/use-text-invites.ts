// Texts invitations to the person's contacts: by the phone's own program, or from a browser, which can only open a message.
import { useRef, useState } from 'react';
import { createLogger } from '../../../../core/log/logger.ts';
import { useIsShown } from '../../../../core/service/use-is-shown.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { nativeBridge, type PhoneBridge } from '../../../phone/native/capabilities.ts';
import { refusalCode } from '../../layer/invite/redeem-failure.ts';
import { browserPick, contactsCalls, hasBrowserPicker, type PhoneContact, smsHref } from '../contacts-calls.ts';
import { rememberAddress } from '../invite-book.ts';
import { changedInvite, type InviteCalls, type MadeInvite } from '../invite-calls.ts';
import { invitesApi } from '../invites-api.ts';
import { inviteErrorKey } from '../rule-line.ts';
import { type TextStep, textInvites } from '../text-invites.ts';
import type { InviteTeam } from './invite-sheet.tsx';

export interface TextedRow {
  /**
   * Made of time and counter for the phone's messages, and the invitation's id for the browser's.
   */
  key: string;
  name: string;
  /** "opened": the browser doesn't tell whether the message was sent. */
  result: string;
}

export interface TextingProps {
  t: Translate;
  locale: string;
  team: InviteTeam | null;
  calls: Pick<InviteCalls, 'makeLink'>;
  say?: ((text: string) => void) | undefined;
  onMade?(invite: MadeInvite): void;
  bridge?: PhoneBridge;
  revoke?(inviteId: string): Promise<void>;
  /** Leads to the phone's messages. */
  go?(address: string): void;
}

const MOST = 20;
const log = createLogger('tm-grow');
/**
 * Wrapped, because assign needs its location: handed on bare, it would throw when called.
 */
const goThere = (address: string) => location.assign(address);

export function useTextInvites(props: TextingProps) {
  const { t, locale, team, calls, say, onMade, bridge = nativeBridge } = props;
  const { revoke = invitesApi().revoke, go = goThere } = props;
  const [step, setStep] = useState<TextStep | null>(null);
  const [rows, setRows] = useState<readonly TextedRow[]>([]);
  const [queue, setQueue] = useState<readonly PhoneContact[]>([]);
  const [problem, setProblem] = useState<string | null>(null);
  const isShown = useIsShown();
  // A ref and not state, so that a second press sees it at once, before anything is drawn again.
  const isRunning = useRef(false);

  const phone = contactsCalls(bridge);
  const body = (url: string) => t('teammate.w3.friends.smsBody', { url });
  // Adds to the newest list. Several steps can end within one run, and the rows this closure has
  // seen would be out of date by then.
  const add = (...news: TextedRow[]) => setRows((before) => [...before, ...news]);

  async function makeLink(teamId: string): Promise<MadeInvite> {
    // onMade hears of the link as soon as it exists, before any message is written, so also of one
    // that is taken back later.
    const invite = await calls.makeLink(teamId, locale, 'messages');
    onMade?.(invite);
    return invite;
  }

  /** One at a time. A failure is said; what had come of the others before it stays. */
  async function running<Answer>(what: string, act: () => Promise<Answer>): Promise<Answer | null> {
    // Null stands for "already running" as well as for "failed", and callers can't tell them
    // apart. An act should therefore not answer null itself.
    if (isRunning.current) return null;
    isRunning.current = true;
    setProblem(null);
    try {
      // The await matters: without it a rejection would pass by the catch, and the finally would
      // free the lock while the act still runs.
      return await act();
    } catch (error) {
      const code = refusalCode(error);
      log.warn(`[tm-grow] ${what} failed`, { code });
      setProblem(t(inviteErrorKey(code)));
      return null;
    } finally {
      isRunning.current = false;
      setStep(null);
    }
  }

  /** Answers how many were sent. */
  async function run(contacts: readonly PhoneContact[]): Promise<number> {
    if (!team || contacts.length === 0) return 0;
    // Goes into the row's key beside the time, so two contacts that end in the same millisecond
    // still get different keys, such as T-0 and T-1.
    let done = 0;
    const sent = await running('text', async () => {
      const outcomes = await textInvites(
        contacts,
        {
          makeLink: () => makeLink(team.id),
          compose: phone.compose,
          async revoke(inviteId) {
            // Told only after the service has taken it back, so that lists which read again on
            // this news no longer find it. If revoking fails, nothing is told.
            await revoke(inviteId);
            changedInvite.set({ teamId: team.id, inviteId });
          },
          remember: rememberAddress,
          body,
          onStep(next) {
            setStep(next);
            // Only a final state makes a row: 'making', 'composing', 'sent' are three steps for
            // the line above, but one row.
            if (!UNDER_WAY.has(next.state)) {
              add({ key: `${Date.now()}-${done++}`, name: next.name, result: next.state });
            }
          },
        },
        () => !isShown(),
      );
      return outcomes.filter(({ result }) => result === 'sent').length;
    });
    // Zero goes on to the log, since the run did take place; it just gets no notice.
    if (sent === null) return 0;
    log.info('[tm-grow] texted', { picked: contacts.length, sent });
    if (sent === 1) say?.(t('teammate.w3.friends.sentOne'));
    if (sent > 1) say?.(t('teammate.w3.friends.sentMany', { count: sent }));
    return sent;
  }

  async function pick(): Promise<void> {
    // Asked before the contacts open, as running() would turn the run down only after people had
    // been chosen.
    if (!team || isRunning.current) return;
    try {
      await run(await phone.pick(MOST));
    } catch (error) {
      const code = refusalCode(error);
      // Closing the contacts without a choice is no failure, so no problem is shown.
      if (code === 'cancelled') return;
      log.warn('[tm-grow] pick failed', { code });
      setProblem(t('teammate.w3.friends.errGeneric'));
    }
  }

  async function browserText(contact?: PhoneContact): Promise<void> {
    if (!team) return;
    const name = contact?.name.trim() ?? '';
    await running('browser text', async () => {
      setStep({ i: 0, n: 1, name, state: 'making' });
      const invite = await makeLink(team.id);
      if (name) rememberAddress(invite.id, name);
      // Without a contact, or with one that has no number, null takes the number's place and only
      // the text is given.
      go(smsHref(contact?.phones[0] ?? null, body(invite.url)));
      if (!contact) return;
      // Comes after the link is made: if that fails, the contact stays in the queue for another
      // try. Compared by identity, so a namesake stays, too.
      setQueue((before) => before.filter((one) => one !== contact));
      add({ key: invite.id, name, result: 'opened' });
    });
  }

  async function browserStart(): Promise<void> {
    if (!hasBrowserPicker()) return browserText();
    try {
      const picked = await browserPick();
      // One contact goes straight on to the message. Several wait in the queue, where each gets a
      // button, because the browser opens one message at a time.
      if (picked.length === 1) await browserText(picked[0]);
      else setQueue(picked);
    } catch (error) {
      log.warn('[tm-grow] browser pick failed', { name: Object(error).name });
    }
  }

  return { step, rows, queue, problem, run, pick, browserText, browserStart };
}

const UNDER_WAY: ReadonlySet<string> = new Set(['making', 'composing']);
