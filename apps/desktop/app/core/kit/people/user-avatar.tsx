// A person's round picture, or their initials on a quiet colour of their own.

import { type ReactNode, useState } from 'react';
import { flyHash } from '#shared/text/content-hash.ts';
import './people.css';

export interface UserAvatarProps {
  name?: string | null;
  avatarUrl?: string | null;
  /** In pixels. */
  size?: number;
  color?: string;
  /** Set where the name stands beside it. */
  decorative?: boolean;
}

const HUES = [18, 42, 96, 152, 184, 214, 256, 292, 330];

export function UserAvatar({ name, avatarUrl, size = 28, color, decorative }: UserAvatarProps): ReactNode {
  const [broken, setBroken] = useState<string | null>(null);
  const label = decorative ? { 'aria-hidden': true } : { role: 'img', 'aria-label': name ?? '' };
  return (
    <span
      className="ds-avatar"
      {...label}
      style={{
        width: size,
        height: size,
        fontSize: size * 0.42,
        background: color ?? quietAvatarColor(name ?? ''),
      }}
    >
      {avatarUrl && avatarUrl !== broken ? (
        <img src={avatarUrl} alt="" onError={() => setBroken(avatarUrl)} />
      ) : (
        initialsOf(name ?? '')
      )}
    </span>
  );
}

/** The same name always has the same colour. */
export function quietAvatarColor(name: string): string {
  const hash = [...flyHash(name)].reduce((sum, letter) => sum + letter.charCodeAt(0), 0);
  return `oklch(0.52 0.08 ${HUES[hash % HUES.length]})`;
}

/** Of the first and the last word. */
export function initialsOf(name: string): string {
  const words = name
    .trim()
    .split(/[\s@._-]+/)
    .filter(Boolean);
  const letters = [words[0], words.length > 1 ? words.at(-1) : undefined].map(
    (word) => [...(word ?? '')][0] ?? '',
  );
  return letters.join('').toLocaleUpperCase();
}
