// A workspace's picture, or its initials on its colour. Its name always stands beside it.
import type { CSSProperties, ReactNode } from 'react';
import { apiResourceUrl } from '../service/api-address.ts';
import { useStore } from '../store.ts';
import { avatarFailures, markAvatarFailed, markAvatarLoaded } from './avatar-failures.ts';
import { CALM_COLOURS } from './workspace-colour.ts';
import { useShownWorkspaceName, workspaceInitials } from './workspace-name.ts';
import './workspace-avatar.css';

export interface WorkspaceAvatarProps {
  name: string;
  avatarUrl?: string | null;
  /** In pixels. Without one the box fills the place that it is given. */
  size?: number;
  radius?: number;
  /** Behind the initials. */
  background?: string;
  className?: string;
  style?: CSSProperties;
}

export function WorkspaceAvatar(props: WorkspaceAvatarProps): ReactNode {
  const { name, avatarUrl, size, radius, background = CALM_COLOURS[0], className = '', style } = props;
  const address = avatarSrc(avatarUrl);
  const isHeldBack = useStore(avatarFailures, (records) => records.get(address)?.expired === false);
  const initials = workspaceInitials(useShownWorkspaceName(name));
  const hasPhoto = address !== '' && !isHeldBack;
  const box = size && { width: size, height: size, fontSize: Math.max(9, Math.round(size * 0.4)) };
  return (
    <span
      className={`ws-avatar ${className}`.trim()}
      data-face={hasPhoto ? 'photo' : 'monogram'}
      aria-hidden="true"
      style={{ ...box, borderRadius: radius, background: hasPhoto ? undefined : background, ...style }}
    >
      {hasPhoto ? (
        <img
          src={address}
          alt=""
          draggable={false}
          onError={() => markAvatarFailed(address)}
          onLoad={() => markAvatarLoaded(address)}
        />
      ) : (
        initials
      )}
    </span>
  );
}

/** Where the picture is loaded from; an empty text without one. */
export function avatarSrc(avatarUrl: string | null | undefined): string {
  const address = avatarUrl?.trim();
  return address ? apiResourceUrl(address) : '';
}
