// To read or to edit: what somebody asks for, and what they are given.
import { type ReactNode, useId } from 'react';
import { ACCESS_ROLES, type AccessRole } from '#shared/service/access-requests.ts';
import { useTranslation } from '../core/words/provider.tsx';
import './role-choice.css';

export function RoleChoice(props: {
  label: string;
  role: AccessRole;
  onChoose(role: AccessRole): void;
}): ReactNode {
  const { t } = useTranslation();
  const name = useId();
  return (
    <fieldset className="rc-roles">
      <legend>{props.label}</legend>
      <div>
        {ACCESS_ROLES.map((role) => (
          <label key={role}>
            <input
              type="radio"
              name={name}
              checked={role === props.role}
              onChange={() => props.onChoose(role)}
            />
            {t(`requestAccess.role.${role}`)}
          </label>
        ))}
      </div>
    </fieldset>
  );
}
