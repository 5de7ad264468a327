// Somebody's face beside their name: a sign for what is no person, else their picture, else their initials.
import type { ReactNode } from 'react';
import { initialsOf, quietAvatarColor } from '../../../core/kit/people/user-avatar.tsx';
import { useTeammateAvatar } from '../../thread/people/use-teammate-avatar.ts';
import './avatar.css';

export interface AvProps {
  name: string;
  /** By which the colour is chosen. */
  id: string;
  url: string | null;
  size?: 'sm' | 'md' | 'lg';
  /** They are there now. */
  live?: boolean;
  /** "team" and others have a colour of their own. */
  kind?: string;
  glyph?: ReactNode;
}

export function Av({ name, id, url, size = 'md', live, kind, glyph }: AvProps): ReactNode {
  const { src, onError, onLoad } = useTeammateAvatar(glyph ? null : id, glyph ? null : url);
  return (
    <span
      className="tm-av"
      data-size={size}
      data-kind={kind}
      style={kind || src ? undefined : { background: hue(id) }}
      aria-hidden="true"
    >
      {glyph ||
        (src ? <img src={src} alt="" draggable={false} onError={onError} onLoad={onLoad} /> : initialsOf(name))}
      {live && <span className="tm-av-live" />}
    </span>
  );
}

/** The same for as long as the id is. */
export function hue(id: string): string {
  return quietAvatarColor(id);
}
