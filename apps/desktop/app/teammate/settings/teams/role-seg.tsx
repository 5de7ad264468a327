// Makes somebody an admin of the team, or a member again.
import { type ReactNode, useId, useRef, useState } from 'react';
import type { TeamPerson } from '#shared/teammate/records/teams.ts';
import { firstOf } from '../../thread/people/names.ts';
import { errorWords } from '../stack/error-words.ts';
import type { StepContext } from '../stack/step-context.ts';
import { roleKey, roleMeaningKey } from './roles.ts';
import './teams.css';

export function RoleSeg({ ctx, p }: { ctx: StepContext; p: TeamPerson }): ReactNode {
  const { t, sa, say } = ctx;
  const [isChanging, setChanging] = useState(false);
  const isRunning = useRef(false);
  const name = useId();
  const isAdmin = p.role === 'ADMIN';
  const isReader = !isAdmin && p.readOnly;
  const isMember = !isAdmin && !isReader;

  async function choose(role: 'ADMIN' | 'MEMBER'): Promise<void> {
    if (isRunning.current || (role === 'ADMIN' ? isAdmin : isMember)) return;
    isRunning.current = true;
    setChanging(true);
    try {
      await sa.setRole(p.userId, role);
      const given = t(
        role === 'ADMIN' ? 'teammateStandalone.role.adminLower' : 'teammateStandalone.role.memberLower',
      );
      say(t('teammateStandalone.role.changed', { name: firstOf(p.displayName), role: given }));
    } catch (error) {
      say(errorWords(t, error));
    }
    isRunning.current = false;
    setChanging(false);
  }

  const radio = (role: 'ADMIN' | 'MEMBER', checked: boolean, words: string): ReactNode => (
    <label>
      <input
        type="radio"
        name={name}
        checked={checked}
        disabled={isChanging || sa.offline}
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
        {radio('MEMBER', isMember, 'teammateStandalone.role.member')}
        {radio('ADMIN', isAdmin, 'teammateStandalone.role.admin')}
      </div>
      <small>
        {isReader && `${t(roleKey(p))} · `}
        {t(roleMeaningKey(p.role))}
      </small>
    </div>
  );
}
