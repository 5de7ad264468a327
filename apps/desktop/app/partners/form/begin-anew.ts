import { useEffect } from 'react';
import { leaveFor } from '../../accounts/gates/gate-ways.ts';
import { onPersonGone } from '../../core/session/last-person.ts';
import { stopAsking } from './ask-before-leaving.ts';
import { forgetKeptDrafts } from './kept-drafts.ts';

/**
 * When its person has signed out or changed in another window, the page begins anew. Nobody finds there, or saves as theirs, what
 * belongs to whoever was there before.
 */
export function useBeginAnew(): void {
  useEffect(
    () =>
      onPersonGone(() => {
        forgetKeptDrafts();
        stopAsking();
        leaveFor(location.pathname + location.search);
      }),
    [],
  );
}
