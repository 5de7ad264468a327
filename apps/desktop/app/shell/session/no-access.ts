// What a screen needs that tells somebody that they have no access: the link to ask for, and the way to another account.

import { itemOfAddress } from '../../core/address/workspace-address.ts';
import { linkForOthers } from '../../core/service/link-for-others.ts';
import { session } from '../../core/session/session.ts';
import { openProblem } from '../open-page/problem/open-problem.ts';
import { handleLogout } from './sign-out.ts';

export interface NoAccessContext {
  /** The page's address, by which its owner is asked. */
  link: string;
  userId: string;
  email: string | null;
  isGuest: boolean;
  onSwitchAccount(): void;
}

/** For the page that could not be opened; null when that isn't why, and while nobody is signed in. */
export function openPageNoAccess(): NoAccessContext | null {
  return openProblem.get()?.kind === 'noaccess' ? noAccessHere() : null;
}

/** The address under which others know what this path names; null when it names no page and no file. */
export function requestLinkOf(pathname: string): string | null {
  return itemOfAddress(pathname) ? linkForOthers(pathname) : null;
}

function noAccessHere(): NoAccessContext | null {
  const { user } = session.get();
  const link = user && requestLinkOf(location.pathname);
  if (!link) return null;
  return {
    link,
    userId: user.id,
    email: user.email || null,
    isGuest: user.isGuest === true,
    onSwitchAccount: () => void handleLogout(),
  };
}
