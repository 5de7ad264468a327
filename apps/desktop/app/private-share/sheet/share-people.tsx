// Those with whom something is shared, each with what they may do.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ShareRole } from '#shared/crypto/share/manifest.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { Choice, namedOptions } from '../../core/kit/controls/choice.tsx';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { type PersonRow, SHARE_ROLES } from './people.ts';

interface PersonProps {
  person: PersonRow;
  /** The service knows no account with this address. */
  isStranger: boolean;
  /**
   * Set while sending, so that neither roles nor people change under a request that is on its way.
   */
  disabled: boolean;
  onRole(role: ShareRole): void;
  onRemove(): void;
}

export function Person({ person, isStranger, disabled, onRole, onRemove }: PersonProps): ReactNode {
  const { t } = useTranslation();
  // Until a name is known the address stands in for it, also in the labels of the role and of the
  // remove button.
  const name = person.name ?? person.email;
  // The address goes below only when a name stands above, so it is never there twice. Without a
  // name the line is for strangers alone; somebody who hasn't been looked up yet gets none.
  const below = person.name ? person.email : isStranger && t('privateShare.noAccount');
  return (
    <li>
      <UserAvatar name={name} size={30} decorative />
      <span className="ps-person">
        <strong dir="auto">{name}</strong>
        {below && <small>{below}</small>}
      </span>
      <RoleChoice
        label={t('privateShare.roleOf', { name })}
        role={person.role}
        disabled={disabled}
        onChoose={onRole}
      />
      <IconButton label={t('privateShare.remove', { name })} disabled={disabled} onClick={onRemove}>
        <X size={16} />
      </IconButton>
    </li>
  );
}

interface RoleChoiceProps {
  label: string;
  role: ShareRole;
  disabled: boolean;
  onChoose(role: ShareRole): void;
}

/**
 * The role goes on as 'chosen' and the other props pass through unchanged. Each role's words are
 * found by a key built from it, such as 'privateShare.role.view', so a new entry in SHARE_ROLES
 * needs words of its own.
 */
export function RoleChoice({ role, ...rest }: RoleChoiceProps): ReactNode {
  const { t } = useTranslation();
  return (
    <Choice
      options={namedOptions(SHARE_ROLES, (one) => t(`privateShare.role.${one}`))}
      chosen={role}
      {...rest}
    />
  );
}
