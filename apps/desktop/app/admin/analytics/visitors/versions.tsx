// Versions of the app, as the events of its windows name them.
import type { ReactNode } from 'react';
import './visitors.css';

/** The commit in a version's text: "1.38.0-a3f91c2b". Empty when it has none. */
export const shaOf = (version: string): string => /(?:^|[-+])([0-9a-f]{7,40})$/i.exec(version)?.[1] ?? '';

const LEAST_SHA = 7;

/** Texts differ in how much of the commit they have. */
export function isCurrentVersion(version: string | null, deployed: string | null): boolean {
  if (!version || !deployed) return false;
  if (version === deployed) return true;
  const [sha, current] = [shaOf(version).toLowerCase(), shaOf(deployed).toLowerCase()];
  const length = Math.min(sha.length, current.length);
  return length >= LEAST_SHA && sha.slice(0, length) === current.slice(0, length);
}

export function shortVersion(version: string): string {
  return shaOf(version).slice(0, 8) || (version.length > 12 ? `${version.slice(0, 11)}…` : version);
}

export function VersionChip({ version, isCurrent }: { version: string; isCurrent: boolean }): ReactNode {
  return (
    <span className="vi-version" data-current={isCurrent || undefined}>
      <code title={version}>{shortVersion(version)}</code>
      {isCurrent && <b>current</b>}
    </span>
  );
}
