// Who may give files along with a request on the feed.
import { useEffect, useState } from 'react';
import { accountFirst, guestMintAllowed, refreshAccountFirst } from '../../core/account/account-first.ts';
import { hasPriorRealSession } from '../../core/account/prior-session.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { hasSessionHint } from '../../core/session/auth-token.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';

/** Whoever has to sign in first has no workspace that they could go to. This computer's own model takes none. */
export function useMayGiveFiles(): boolean {
  const { user, authChecked } = useStore(session);
  const [isFlagKnown, setFlagKnown] = useState(false);
  useEffect(() => void refreshAccountFirst().then(() => setFlagKnown(true)), []);
  if (!authChecked || inPrivateMode()) return false;
  if (user) return true;
  const newcomer = { hadAccount: hasPriorRealSession(), accountFirst: accountFirst() };
  return isFlagKnown && !hasSessionHint() && guestMintAllowed(newcomer);
}
