// Which versions run on which computers, and what people do on their devices besides searching.
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { fmtInt, plural } from '../../sheet/numbers.ts';

/**
 * Both types are taken from the answer's own, so a field renamed there shows up here as a type
 * error.
 */
type Health = TeammateUsage['health'];
type Install = Health['versions'][number];

export interface VersionRow {
  version: string;
  installs: number;
  /** Of all; null when there are none. */
  share: number | null;
  isNewest: boolean;
  /** "Windows 7 · Mac · Apple silicon 5" */
  computers: string;
}

/**
 * An example: a version with 7 installs on Windows and 5 on Apple silicon, out of 48 in all, gets
 * 12 installs, a share of 0.25 and the text "Windows 7 · Mac · Apple silicon 5". Versions stay in
 * the order they first appear in; only the kinds within one are sorted, the most installs first.
 */
export function versionRows({ health }: Pick<TeammateUsage, 'health'>): VersionRow[] {
  const sum = (some: readonly Install[]): number => some.reduce((all, { installs }) => all + installs, 0);
  const all = sum(health.versions);
  return [...Map.groupBy(health.versions, ({ version }) => version)].map(([version, those]) => ({
    version,
    installs: sum(those),
    share: all > 0 ? sum(those) / all : null,
    isNewest: version === health.latestVersion,
    computers: [...Map.groupBy(those, kindOf)]
      .map(([kind, some]) => ({ kind, installs: sum(some) }))
      .sort((a, b) => b.installs - a.installs)
      .map(({ kind, installs }) => `${kind} ${fmtInt(installs)}`)
      .join(' · '),
  }));
}

/**
 * Installs with the same text are added up in one entry. A Mac with another processor, or none
 * given, is plain "Mac"; for Windows and Linux the processor makes no difference.
 */
function kindOf({ platform, arch }: Install): string {
  if (platform === 'mac')
    return arch === 'arm64' ? 'Mac · Apple silicon' : arch === 'x64' ? 'Mac · Intel' : 'Mac';
  return platform === 'windows' ? 'Windows' : platform === 'linux' ? 'Linux' : 'Other';
}

export function updateStatesLine({ health: { updates } }: { health: Pick<Health, 'updates'> }): string {
  // No update figures and figures of 0 computers both end here.
  if (!updates?.seen) return 'No computer was online in the last 7 days.';
  const { seen, cannot, unknown } = updates;
  // Computers that can't say are added in brackets after either sentence, which is why the first
  // speaks only of those that "say so".
  const said =
    cannot === 0
      ? 'Every computer that says so updates itself'
      : `${fmtInt(cannot)} of ${fmtInt(seen)} computers online this week cannot update themselves`;
  return `${said}${unknown > 0 ? ` (${fmtInt(unknown)} on apps too old to say)` : ''}.`;
}

type Extra = Exclude<keyof TeammateUsage['devices'][number], 'key' | 'label' | 'people'>;

/**
 * The order here is the order in the text. The type checks the keys but not that all are present:
 * a new counter shows only once it has an entry.
 */
const EXTRAS: readonly [Extra, string, string][] = [
  ['photoSearches', 'photo search', 'photo searches'],
  ['summon', 'summon', 'summons'],
  ['shareSends', 'share-sheet send', 'share-sheet sends'],
  ['widgetTaps', 'widget tap', 'widget taps'],
  ['drawerInserts', 'file added in Messages', 'files added in Messages'],
  ['drawerCards', 'link card in Messages', 'link cards in Messages'],
];

export function deviceExtras(device: Readonly<Record<Extra, number>>): string {
  // An empty array drops a counter of 0, while a text is kept as one item. If all are 0 the joined
  // text is empty and becomes a dash.
  const said = EXTRAS.flatMap(([key, one, many]) => (device[key] === 0 ? [] : plural(device[key], one, many)));
  return said.join(' · ') || '—';
}
