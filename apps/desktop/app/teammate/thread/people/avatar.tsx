/*
 * Draws a person's face from the address that useTeammateAvatar gives at the moment, with a dot
 * while they are online.
 */
import type { ReactNode } from 'react';
import { UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import './people.css';
import { useTeammateAvatar } from './use-teammate-avatar.ts';

export interface AvatarProps {
  name: string;
  userId: string | null;
  avatarUrl: string | null;
  /** In pixels. */
  size?: number;
  /** Their computer is on. */
  online?: boolean;
  label?: string;
}

/** The name stands beside it. */
export function Avatar({ name, userId, avatarUrl, size = 30, online, label }: AvatarProps): ReactNode {
  // Load and error events of an image don't bubble, so the span catches them on their way down and
  // hands them back to the hook.
  const { src, onError, onLoad } = useTeammateAvatar(userId, avatarUrl);
  return (
    <span className="tt-avatar" title={label} onErrorCapture={onError} onLoadCapture={onLoad}>
      <UserAvatar name={name} avatarUrl={src} size={size} decorative />
      {online && <span className="tt-avatar-on" aria-hidden="true" />}
    </span>
  );
}
