// The account that is looked up. Every lookup is written down on the service, so it is made only with a reason; and an answer
// about somebody else than the person on the screen changes nothing.
import { useRef, useState } from 'react';
import type { FoundAccount } from '#shared/service/admin/accounts.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { api } from '../requests/api.ts';

export const REASON_LABEL = {
  support_ticket: 'Support ticket',
  content_moderation: 'Content moderation',
  other: 'Other',
} as const;

export type ReasonKind = keyof typeof REASON_LABEL;

export interface Lookup {
  email: string;
  reasonKind: ReasonKind;
  reasonDetails: string;
}

export interface ShownAccount extends FoundAccount {
  /** Another one with each lookup, also of the same person. */
  lookup: number;
}

export function useFoundAccount() {
  const [shown, setShown] = useState<ShownAccount | null>(null);
  const [busy, setBusy] = useState(false);
  const newest = useRef(0);
  const shownReason = useRef<Pick<Lookup, 'reasonKind' | 'reasonDetails'>>(null);

  async function search({ email: typed, reasonKind, reasonDetails: details }: Lookup): Promise<void> {
    const [email, reasonDetails] = [typed.trim(), details.trim()];
    if (!reasonDetails) {
      showToast('Enter the reason details before looking someone up.', { kind: 'error' });
      return;
    }
    if (email.length < 3) {
      showToast('Enter an email to search.', { kind: 'error' });
      return;
    }
    const lookup = ++newest.current;
    setBusy(true);
    try {
      const found = await lookUp({ email, reasonKind, reasonDetails });
      if (lookup !== newest.current) return;
      shownReason.current = { reasonKind, reasonDetails };
      setShown({ ...found, lookup });
    } catch (failure) {
      if (lookup !== newest.current) return;
      setShown(null);
      showToast(apiErr(failure), { kind: 'error' });
    }
    setBusy(false);
  }

  /** `email` is another one when that has just been changed. */
  async function refreshAccount(
    { reasonKind, reasonDetails: typed }: Pick<Lookup, 'reasonKind' | 'reasonDetails'>,
    email = shown?.account.email,
  ): Promise<void> {
    if (!shown || !email) return;
    const reasonDetails = typed.trim();
    // Without details in the form, the shown account's own reason still holds.
    const why = reasonDetails ? { reasonKind, reasonDetails } : shownReason.current!;
    const found = await lookUp({ ...why, email }).catch(() => null);
    const { lookup } = shown;
    if (found && lookup === newest.current && found.account.id === shown.account.id) {
      setShown({ ...found, lookup });
    }
  }

  return { shown, busy, search, refreshAccount };
}

async function lookUp({ email, reasonKind, reasonDetails }: Lookup): Promise<FoundAccount> {
  const query = Object.entries({ email, reasonKind, reasonDetails })
    .map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
    .join('&');
  const answer = await api<Partial<FoundAccount>>('GET', `/api/v1/sys-admin/accounts/lookup?${query}`);
  return { account: answer.account!, workspaces: answer.workspaces ?? [], roles: answer.roles ?? {} };
}
