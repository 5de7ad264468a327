// A person's or a team's face in a circle, beside their name.
import type { ReactNode } from 'react';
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

export function Face({ name, id, url = null, size = 'md', dot, ring, team }: FaceProps): ReactNode {
  const { src, onError, onLoad } = useTeammateAvatar(team ? null : id, team ? null : url);
  return (
    <span className="tf-face" data-size={size} data-hue={team ? 'team' : hueOf(id)} aria-hidden="true">
      {src ? <img src={src} alt="" draggable={false} onError={onError} onLoad={onLoad} /> : initialOf(name)}
      {dot && <span className="tf-dot" data-on={dot === 'on' || undefined} data-ring={ring || undefined} />}
    </span>
  );
}

export function initialOf(name: string): string {
  const [first] = name.trim();
  return first?.toLocaleUpperCase() ?? '·';
}

/** The same person always has the same one of five. */
export function hueOf(id: string): string {
  let hash = 0;
  for (let at = 0; at < id.length; at++) hash = (Math.imul(hash, 31) + id.charCodeAt(at)) >>> 0;
  return `h${hash % 5}`;
}
