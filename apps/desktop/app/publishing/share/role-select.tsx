// What somebody may do with what is shared.
import type { ReactNode } from 'react';
import { ACCESS_ROLES } from '#shared/service/access-requests.ts';
import type { ItemRole } from '#shared/service/sharing.ts';
import { Choice, namedOptions } from '../../core/kit/controls/choice.tsx';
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

/** Who may do more comes first. */
const ROLES = ACCESS_ROLES.toReversed();

export function RoleSelect({ role, ...rest }: RoleSelectProps): ReactNode {
  const { t } = useTranslation();
  return (
    <Choice<ItemRole> options={namedOptions(ROLES, (one) => t(ROLE_WORDS[one]))} chosen={role} {...rest} />
  );
}
