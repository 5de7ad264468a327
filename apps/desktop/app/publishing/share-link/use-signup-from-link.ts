// A link may ask for an account on arrival: whoever comes by it as a guest is asked to make one. The wish leaves the address.
import { useEffect, useRef } from 'react';
import { editQuery } from '../../core/address/address-bar.ts';
import type { CurrentUser } from '../../core/session/session.ts';

const PARAMETER = 'lx_signup';

export function useSignupFromLink(
  person: Pick<CurrentUser, 'id' | 'isGuest'> | null,
  openSignUp: () => void,
): void {
  const open = useRef(openSignUp);
  open.current = openSignUp;
  const id = person?.id;
  const isGuest = person?.isGuest;
  useEffect(() => {
    if (!id) return;
    let isAsked = false;
    editQuery((params) => {
      isAsked = params.has(PARAMETER);
      params.delete(PARAMETER);
      return isAsked;
    });
    if (isAsked && isGuest) open.current();
  }, [id, isGuest]);
}
