// Makes somebody an admin of the team, or a member again.
import { type ReactNode, useId, useRef, useState } from 'react';
import { normalizeRole, rolesToGive } from '#shared/service/workspace-admin.ts';
import type { TeamPerson } from '#shared/teammate/records/teams.ts';
import { firstOf } from '../../thread/people/names.ts';
import { errorWords } from '../stack/error-words.ts';
import type { StepContext } from '../stack/step-context.ts';
import { roleKey, roleMeaningKey } from './roles.ts';
import './teams.css';

/**
 * Two radio buttons that set a person's role through sa.setRole. The mark follows the role in p,
 * except while a request runs, when the wanted role covers it. A running request blocks further
 * choices, and success or failure is told through say. Afterwards the wanted role is cleared, so p
 * decides again what is marked.
 */
type Given = 'ADMIN' | 'MEMBER';

export function RoleSeg({ ctx, p }: { ctx: StepContext; p: TeamPerson }): ReactNode {
  const { t, sa, say } = ctx;
  /** Shown at once, and taken back when it can't be given. */
  const [wanted, setWanted] = useState<Given | null>(null);
  // A ref changes at once, while wanted reaches the handler only with the next render; a second
  // choice in between is stopped here.
  const isRunning = useRef(false);
  // Ties the two inputs into one group, apart from those of another instance on the page.
  const name = useId();
  const isAdmin = p.role === 'ADMIN';
  const isReader = !isAdmin && p.readOnly;
  // A reader holds neither choice, so no radio is marked and MEMBER can still be chosen: choose
  // would ignore a role equal to held.
  const held = isReader ? null : isAdmin ? 'ADMIN' : 'MEMBER';
  const shown = wanted ?? held;
  const makesAdmins = rolesToGive(normalizeRole(sa.current?.role)).includes('ADMIN');

  async function choose(role: Given): Promise<void> {
    if (isRunning.current || role === held) return;
    isRunning.current = true;
    setWanted(role);
    try {
      await sa.setRole(p.userId, role);
      const given = t(
        role === 'ADMIN' ? 'teammateStandalone.role.adminLower' : 'teammateStandalone.role.memberLower',
      );
      say(t('teammateStandalone.role.changed', { name: firstOf(p.displayName), role: given }));
    } catch (error) {
      say(errorWords(t, error));
    }
    // Reached after a failure too, since the catch ends the error there; otherwise the radios
    // would stay disabled.
    isRunning.current = false;
    setWanted(null);
  }

  const radio = (role: Given, words: string): ReactNode => (
    <label>
      <input
        type="radio"
        name={name}
        checked={role === shown}
        disabled={wanted !== null || sa.offline || (role === 'ADMIN' && !makesAdmins)}
        onChange={() => void choose(role)}
      />
      {t(words)}
    </label>
  );
  return (
    <div className="tp-role">
      <div
        role="radiogroup"
        aria-label={t('teammateStandalone.person.roleIn', { team: sa.current?.name ?? '' })}
      >
        {radio('MEMBER', 'teammateStandalone.role.member')}
        {radio('ADMIN', 'teammateStandalone.role.admin')}
      </div>
      <small>
        {isReader && `${t(roleKey(p))} · `}
        {t(roleMeaningKey(p.role))}
      </small>
    </div>
  );
}
