// What staff can do with somebody who was accepted.
import type { ReactNode } from 'react';
import type { PartnerAction } from '#shared/service/partners/applications.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showConfirmOverlay, showToast } from '../../../core/kit/notices/notices.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { orReadAnew } from '../list/staff-requests.ts';

export interface PartnerActionsProps {
  name: string;
  status: string;
  /**
   * Has to reject on failure, as anything that resolves is reported as "Done.".
   */
  act(action: PartnerAction): Promise<unknown>;
  onDone(): unknown;
}

/**
 * Also the order on screen, the same for every status.
 */
const ACTIONS: readonly PartnerAction[] = ['suspend', 'reinstate', 'revoke'];

const LABELS: Readonly<Record<PartnerAction, string>> = {
  suspend: 'Suspend',
  reinstate: 'Reinstate',
  revoke: 'Revoke',
};

/** What takes something from them is asked first. */
const QUESTIONS: Partial<Record<PartnerAction, string>> = {
  suspend: 'They can change nothing until somebody reinstates them, and get a mail about it.',
  revoke: 'They leave the programme. What they have earned or done stays in its records.',
};

/**
 * A press goes through `press`, which asks where there is a question, and then through
 * `acting.run`, which sends it. The status only decides which buttons respond, never which are
 * shown.
 */
export function PartnerActions({ name, status, act, onDone }: PartnerActionsProps): ReactNode {
  const acting = useAction(
    'staff: act on a partner',
    async (action: PartnerAction) => {
      // After a 409 this calls `onDone` and throws, so the two lines below are skipped and
      // `onDone` still runs just once.
      await orReadAnew(act(action), onDone);
      showToast('Done.', { kind: 'success' });
      void onDone();
    },
    apiErr,
    { inNotice: true },
  );
  const press = async (action: PartnerAction): Promise<void> => {
    const [label, text] = [LABELS[action], QUESTIONS[action]];
    const question = { title: `${label} ${name}?`, confirmLabel: label, danger: true };
    // "Reinstate" has no text in `QUESTIONS` and runs at once. "Suspend" first asks "Suspend
    // Chiara?" and runs only if that is confirmed.
    if (!text || (await showConfirmOverlay(text, question))) void acting.run(action);
  };
  const possible = actionsFor(status);
  // Each keeps its place: "Reinstate", which doesn't ask, never comes under a press that was meant for another one.
  return ACTIONS.map((action) => (
    <Button
      key={action}
      aria-disabled={acting.isBusy || !possible.includes(action)}
      aria-label={`${LABELS[action]} ${name}`}
      onClick={() => {
        // Unlike `disabled`, `aria-disabled` doesn't stop clicks, so the same condition is checked
        // again here. Both must change together.
        if (!acting.isBusy && possible.includes(action)) void press(action);
      }}
    >
      {LABELS[action]}
    </Button>
  ));
}

/**
 * Any status other than these two, even an unknown one, is treated like an accepted partner's:
 * suspend and revoke. Somebody revoked can only be reinstated.
 */
function actionsFor(status: string): PartnerAction[] {
  if (status === 'REVOKED') return ['reinstate'];
  return status === 'SUSPENDED' ? ['reinstate', 'revoke'] : ['suspend', 'revoke'];
}
