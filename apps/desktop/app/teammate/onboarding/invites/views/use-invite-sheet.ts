// What can be done in the sheet that invites people: a mail to an address, and a link to send on by whatever way one likes.
import { type RefObject, useEffect, useRef, useState } from 'react';
import type { InviteRule } from '#shared/teammate/records/invites.ts';
import { EMAIL_SHAPE } from '../../../../accounts/frame/email-shape.ts';
import { copyWords } from '../../../../core/host/copy-text.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { useStore } from '../../../../core/store.ts';
import { refusalCode } from '../../layer/invite/redeem-failure.ts';
import { rememberAddress } from '../invite-book.ts';
import { changedInvite, type MadeInvite } from '../invite-calls.ts';
import { inviteErrorKey } from '../rule-line.ts';
import type { InviteSheetProps } from './invite-sheet.tsx';

type Kind = 'email' | 'link';

export interface SentMail {
  id: string;
  to: string;
  /** False: the invitation stands, but the mail didn't leave. */
  emailed: boolean;
}

const log = createLogger('tm-invite');

type Given = Pick<InviteSheetProps, 'team' | 't' | 'locale' | 'say' | 'calls' | 'onMade'>;

export function useInviteSheet(given: Given, field: RefObject<HTMLInputElement | null>) {
  const { t, locale, say, calls, onMade } = given;
  /** The first invitation can make the team. */
  const team = useRef(given.team);
  team.current = given.team;
  const [email, showEmail] = useState('');
  const typed = useRef('');
  const [who, setWho] = useState('');
  const [busy, setBusy] = useState<Kind | null>(null);
  /** A second press comes before the sheet has been drawn again. */
  const running = useRef<Promise<MadeInvite | null> | null>(null);
  const isFinishing = useRef(false);
  const [problem, setProblem] = useState<{ words: string; isAddress?: boolean } | null>(null);
  const [sent, setSent] = useState<readonly SentMail[]>([]);
  const [link, setLink] = useState<MadeInvite | null>(null);
  const [isCopied, setCopied] = useState(false);
  const [uses, setUses] = useState<number | null>(null);
  const rule = useInviteRule(given.team?.id, calls);
  const newest = useStore(changedInvite);
  const isDead = newest?.isStopped === true && newest.inviteId === link?.id;
  // Nobody sends on a link that was stopped below.
  useEffect(() => {
    if (!isDead) return;
    setLink(null);
    setCopied(false);
    setWho('');
  }, [isDead]);

  function act(kind: Kind, make: () => Promise<MadeInvite>, to = ''): Promise<MadeInvite | null> {
    const run = attempt(kind, make, to).finally(() => {
      running.current = null;
    });
    running.current = run;
    return run;
  }

  async function attempt(kind: Kind, make: () => Promise<MadeInvite>, to: string): Promise<MadeInvite | null> {
    setBusy(kind);
    setProblem(null);
    try {
      const invite = await make();
      if (invite.maxUses !== null) setUses(invite.maxUses);
      return invite;
    } catch (error) {
      const code = refusalCode(error);
      log.warn('[tm-invite] not made', { kind, code });
      setProblem({ words: t(inviteErrorKey(code), { email: to }) });
      // With a member there is nothing left to do.
      if (code === 'AlreadyMember') clearEmail(to);
      return null;
    } finally {
      setBusy(null);
    }
  }

  function setEmail(text: string): void {
    typed.current = text;
    showEmail(text);
  }

  /** Whoever types the next address already keeps it. */
  function clearEmail(to: string): void {
    if (typed.current.trim() === to) setEmail('');
  }

  /** Whether the invitation is on its way. */
  async function send(): Promise<boolean> {
    const into = team.current;
    if (!into || running.current) return false;
    const to = typed.current.trim();
    if (!EMAIL_SHAPE.test(to)) {
      setProblem({
        words: t(to ? 'teammateStandalone.invite.errEmail' : 'teammateStandalone.invite.needEmail'),
        isAddress: true,
      });
      field.current?.focus();
      return false;
    }
    const invite = await act('email', () => calls.emailInvite(into.id, to, locale), to);
    if (!invite) return false;
    const emailed = invite.emailed !== false;
    log.info('[tm-invite] email invite made', { emailed });
    setSent((before) => [...before, { id: invite.id, to, emailed }]);
    clearEmail(to);
    if (emailed) say?.(t('teammateStandalone.invite.sentToast', { email: to }));
    else setProblem({ words: t('teammateStandalone.invite.errMail') });
    onMade?.(invite);
    return emailed;
  }

  /** Whether nothing is left to do: whoever has typed an address means to have invited that person, also while another one is. */
  async function finish(): Promise<boolean> {
    if (isFinishing.current) return false;
    isFinishing.current = true;
    keepWho();
    try {
      while (running.current) {
        const made = await running.current;
        if (!made || made.emailed === false) return false;
      }
      return !team.current || typed.current.trim() === '' || (await send());
    } finally {
      isFinishing.current = false;
    }
  }

  /** For whom the link is, as far as the person has said. */
  function keepWho(): void {
    if (link && who.trim()) rememberAddress(link.id, who.trim());
  }

  async function copyLink(isFresh = false): Promise<void> {
    const into = team.current;
    if (!into || running.current) return;
    setProblem(null);
    let shared = isFresh ? null : link;
    if (!shared) {
      keepWho();
      setWho('');
      setCopied(false);
      shared = await act('link', () => calls.makeLink(into.id, locale));
      if (!shared) return;
      setLink(shared);
      log.info('[tm-invite] link made', { teamCreated: shared.teamCreated });
      onMade?.(shared);
    }
    const isThere = await copyWords(shared.url);
    if (!isThere) log.warn('[tm-invite] copy failed');
    setCopied(isThere);
    say?.(t(isThere ? 'teammateStandalone.invite.copied' : 'teammateStandalone.invite.copyFailed'));
  }

  return {
    email,
    setEmail,
    who,
    setWho,
    keepWho,
    busy,
    problem,
    sent,
    link,
    isCopied,
    uses,
    rule,
    send,
    finish,
    copyLink,
  };
}

/** Null as long as it isn't known, and where there is none. */
function useInviteRule(teamId: string | undefined, calls: InviteSheetProps['calls']): InviteRule | null {
  const [rule, setRule] = useState<InviteRule | null>(null);
  useEffect(() => {
    if (!teamId) return;
    let isShown = true;
    calls.rule(teamId).then(
      (told) => isShown && setRule(told),
      (error) => log.debug('[tm-invite] rule not read', { code: refusalCode(error) }),
    );
    return () => {
      isShown = false;
    };
  }, [teamId, calls]);
  return rule;
}
