import type { EntityChipProps } from './entity-chip.tsx';

/** The text's key for what a press on a chip does. `how`: "results" where it searches in the folder. */
export function chipLabelKey(kind: EntityChipProps['kind'], how?: string, os = systemOf(navigator)): string {
  if (kind !== 'folder') return `teammate.chip.${kind}`;
  if (how === 'results') return 'teammate.chip.folderResults';
  return `teammate.chip.folder${{ mac: 'Mac', win: 'Win' }[os] ?? 'Other'}`;
}

function systemOf({ userAgent }: Pick<Navigator, 'userAgent'>): string {
  if (/Macintosh/.test(userAgent)) return 'mac';
  return /Windows/.test(userAgent) ? 'win' : '';
}
