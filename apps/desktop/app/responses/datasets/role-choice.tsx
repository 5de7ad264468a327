// What somebody may do with a dataset: read its rows, or change them as well.
import type { ReactNode } from 'react';
import type { DatasetRole } from '#shared/service/datasets.ts';
import { Choice, namedOptions } from '../../core/kit/controls/choice.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

const ROLES: readonly DatasetRole[] = ['READER', 'EDITOR'];

export interface RoleChoiceProps {
  role: DatasetRole;
  label: string;
  disabled?: boolean;
  onChoose(role: DatasetRole): void;
}

export function RoleChoice({ role, ...rest }: RoleChoiceProps): ReactNode {
  const { t } = useTranslation();
  return (
    <Choice options={namedOptions(ROLES, (one) => t(`datasetMembers.role.${one}`))} chosen={role} {...rest} />
  );
}
