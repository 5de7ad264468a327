// The way of a new company to its first decision: one step at a time takes the whole window, and holds what it needs.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { ConsoleState } from '../board/console-state.ts';
import { Lockup } from '../kit/console-mark.tsx';
import { AskStep, CompanySteps } from './company-steps.tsx';
import { Column, Track } from './pieces.tsx';

/**
 * Goes from the question about the company to the steps of that company, as soon as there is an id
 * and an overview for it.
 */
export function FirstRun({ state }: { state: ConsoleState }): ReactNode {
  const { isAsking, companyId, overview } = state;
  // Asking comes first, so the question can also be shown while a company is picked. The way back
  // is offered only if there is a company to go back to.
  if (isAsking || !companyId || !overview) {
    const leave = companyId && <Button onClick={() => state.pickCompany(companyId)}>Never mind</Button>;
    return (
      <Surface bar={leave}>
        <Track step="ask" />
        <Column>
          <AskStep state={state} />
        </Column>
      </Surface>
    );
  }
  // The key mounts the steps anew when the company changes, so that nothing they hold in their own
  // state passes from one company to the next.
  return (
    <Surface bar={<Button onClick={() => state.show('board')}>Skip to the board</Button>}>
      <CompanySteps key={companyId} state={state} overview={overview} />
    </Surface>
  );
}

function Surface({ bar, children }: { bar: ReactNode; children: ReactNode }): ReactNode {
  return (
    <div className="kl-light-first">
      <header>
        <Lockup />
        <span className="kl-light-spacer" />
        {bar}
      </header>
      {children}
    </div>
  );
}
