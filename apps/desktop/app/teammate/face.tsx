// A person's or a team's face in a circle, beside their name.
import type { ReactNode } from 'react';
import { initialsOf, quietAvatarColor } from '../core/kit/people/user-avatar.tsx';
import './face.css';
import { useTeammateAvatar } from './thread/people/use-teammate-avatar.ts';

export interface FaceProps {
  name: string;
  id: string;
  url?: string | null;
  size?: 'sm' | 'md' | 'lg';
  /** "on" while they are there. */
  dot?: string | undefined;
  /** Something has just happened to it. */
  ring?: boolean | undefined;
  team?: boolean | undefined;
}

/** People have the letters and the colour that they have in the whole program. */
export function Face({ name, id, url = null, size = 'md', dot, ring, team }: FaceProps): ReactNode {
  const { src, onError, onLoad } = useTeammateAvatar(team ? null : id, team ? null : url);
  const letters = (!team && initialsOf(name)) || initialOf(name);
  return (
    <span
      className="tf-face"
      data-size={size}
      data-team={team || undefined}
      style={team ? undefined : { background: quietAvatarColor(name || id) }}
      aria-hidden="true"
    >
      {src ? <img src={src} alt="" draggable={false} onError={onError} onLoad={onLoad} /> : letters}
      {dot && <span className="tf-dot" data-on={dot === 'on' || undefined} data-ring={ring || undefined} />}
    </span>
  );
}

export function initialOf(name: string): string {
  const [first] = name.trim();
  return first?.toLocaleUpperCase() ?? '·';
}
