// What somebody may do with what is shared.
import type { ReactNode } from 'react';
import { ACCESS_ROLES } from '#shared/service/access-requests.ts';
import type { ItemRole } from '#shared/service/sharing.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export const ROLE_WORDS: Readonly<Record<ItemRole, string>> = {
  OWNER: 'shareDialog.roleOwner',
  EDITOR: 'shareDialog.roleEditor',
  VIEWER: 'shareDialog.roleViewer',
};

export interface RoleSelectProps {
  /** For those who don't see where it stands. */
  label: string;
  role: ItemRole;
  disabled?: boolean;
  onChoose(role: ItemRole): void;
}

export function RoleSelect({ label, role, disabled, onChoose }: RoleSelectProps): ReactNode {
  const { t } = useTranslation();
  return (
    <span className="ds-choice">
      <select
        aria-label={label}
        value={role}
        disabled={disabled}
        onChange={(event) => onChoose(event.target.value as ItemRole)}
      >
        {[...ACCESS_ROLES].reverse().map((one) => (
          <option key={one} value={one}>
            {t(ROLE_WORDS[one])}
          </option>
        ))}
      </select>
    </span>
  );
}
