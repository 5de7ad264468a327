// The person has said yes: such files go by themselves from now on. One press takes that back.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { KeptRules } from '../cards/kept-rules.tsx';
import { WithoutAskingDoor } from '../pieces/without-asking-door.tsx';
import { TeamWaits } from '../team-switch/team-waits.tsx';
import type { RememberAnswer } from './remember-store.ts';

export interface MadeLineProps {
  /**
   * Narrowed to the one answer that carries a rule's id, so the fields can be read without asking
   * for the kind.
   */
  made: Extract<RememberAnswer, { kind: 'made' }>;
  t: Translate;
  locale: string;
}

/**
 * `teamOff` is both the condition and the team's id: when it is empty, nothing is said of a team.
 * The same `ruleId` gives the kept rule and the door's focus, so both speak of one rule.
 */
export function MadeLine({ made: { ruleId, first, teamOff }, t, locale }: MadeLineProps): ReactNode {
  return (
    <section className="ru-card" data-testid="remember-made">
      <KeptRules ids={[ruleId]} t={t} locale={locale} />
      {teamOff && <TeamWaits t={t} teamId={teamOff} />}
      {first && (
        <div className="ru-quiet">
          {t('teammate.remember.firstMade')} <WithoutAskingDoor t={t} focus={ruleId} />
        </div>
      )}
    </section>
  );
}
