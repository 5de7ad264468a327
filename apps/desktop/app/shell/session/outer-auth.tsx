// The pages "/login", "/signup" and "/reset-password". Whoever is signed in goes straight on; a guest makes an account of
// what they have, or takes it along into one.
import { type ReactNode, useEffect, useState } from 'react';
import { GateSpinner } from '../../accounts/gates/gate-shell.tsx';
import { AuthScreen } from '../../accounts/sign-in/auth-screen.tsx';
import { addressQuery } from '../../core/address/address-bar.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { hasSessionHint } from '../../core/session/auth-token.ts';
import { session } from '../../core/session/session.ts';
import { sameSitePath } from '../../core/sign-in/same-site-path.ts';
import { useStore } from '../../core/store.ts';
import { onAuth } from './sign-in.ts';
import { SignUpPicture } from './sign-up-picture.tsx';

const GuestDoor = lazyNamed(() => import('./guests/guest-door.tsx'), 'GuestDoor', GateSpinner);

export function OuterAuth(): ReactNode {
  const { user, authChecked } = useStore(session);
  // Once somebody types, an answer that comes late takes nothing away from them.
  const [isForm, setForm] = useState(() => location.pathname === '/reset-password' || !hasSessionHint());
  const next = sameSitePath(addressQuery().get('next'));
  const isGuest = authChecked && user?.isGuest === true;
  // Whoever makes an account at the door is a guest no more, and is still asked for their code and their name.
  const [isAtDoor, setAtDoor] = useState(false);
  if (isGuest && !isAtDoor) setAtDoor(true);
  const isIn = !isForm && !isAtDoor && authChecked && user !== null;
  useEffect(() => {
    if (isIn) location.replace(next);
    else if (authChecked && !user) setForm(true);
  }, [isIn, next, authChecked, user]);
  if (isForm) {
    return (
      <AuthScreen
        showcase={<SignUpPicture />}
        onAuth={(token, person) => onAuth(token, person, undefined, next)}
      />
    );
  }
  return isAtDoor ? <GuestDoor next={next} /> : <GateSpinner />;
}
