// What somebody may do with a dataset: read its rows, or change them as well.
import type { ReactNode } from 'react';
import type { DatasetRole } from '#shared/service/datasets.ts';
import { useTranslation } from '../../core/words/provider.tsx';

const ROLES: readonly DatasetRole[] = ['READER', 'EDITOR'];

export interface RoleChoiceProps {
  role: DatasetRole;
  label: string;
  disabled?: boolean;
  onChoose(role: DatasetRole): void;
}

export function RoleChoice({ role, label, disabled, onChoose }: RoleChoiceProps): ReactNode {
  const { t } = useTranslation();
  return (
    <span className="ds-choice">
      <select
        aria-label={label}
        value={role}
        disabled={disabled}
        onChange={({ target }) => onChoose(target.value as DatasetRole)}
      >
        {ROLES.map((one) => (
          <option key={one} value={one}>
            {t(`datasetMembers.role.${one}`)}
          </option>
        ))}
      </select>
    </span>
  );
}
