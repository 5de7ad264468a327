import { useEffect } from 'react';
import { stopAsking } from '../form/ask-before-leaving.ts';
import { forgetUnsentDrafts } from '../form/unsent-drafts.ts';
import { onPersonGone } from './last-person.ts';

/**
 * When its person has signed out or changed in another window, the page begins anew. Nobody finds there, or saves as theirs, what
 * belongs to whoever was there before.
 */
export function useBeginAnew(): void {
  useEffect(
    () =>
      onPersonGone(() => {
        forgetUnsentDrafts();
        stopAsking();
        location.replace(location.pathname + location.search);
      }),
    [],
  );
}
