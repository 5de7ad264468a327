// Somebody's face beside their name: a sign for what is no person, else their picture, else their initials.
import type { ReactNode } from 'react';
import { initialsOf, quietAvatarColor } from '../../../core/kit/people/user-avatar.tsx';
import { useTeammateAvatar } from '../../thread/people/use-teammate-avatar.ts';
import './avatar.css';

export interface AvProps {
  name: string;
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
      style={kind || src ? undefined : { background: hue(name || id) }}
      aria-hidden="true"
    >
      {glyph ||
        (src ? <img src={src} alt="" draggable={false} onError={onError} onLoad={onLoad} /> : initialsOf(name))}
      {live && <span className="tm-av-live" />}
    </span>
  );
}

/** The colour that the person has in the whole program: there it follows their name. */
export function hue(name: string): string {
  return quietAvatarColor(name);
}
