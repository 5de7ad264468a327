// What the version history says of a version: who made it, when, which files it touched and what changed in them.
import type { FolderSnapshot, VersionAuthor } from '#shared/service/versions.ts';
import { decoded } from '#shared/text/decoded.ts';
import { toBcp47 } from '../../core/words/locales.ts';
import type { Translate } from '../../core/words/translate.ts';
import { timeOf } from './scrubber-layout.ts';
import {
  CHANGE_GROUPS,
  type ChangeGroup,
  summarize,
  type VisualChange,
  type VisualDiff,
} from './visual-diff.ts';

/**
 * An empty name gives way to the display name, and a blank result to the e-mail address.
 */
export function authorName(author: VersionAuthor | null | undefined, t: Translate): string {
  const name = (author?.name || author?.displayName || '').trim();
  if (name) return name;
  const email = (author?.email ?? '').trim();
  const at = email.indexOf('@');
  return (at > 0 ? `${email.slice(0, at)}***` : email) || t('versionHistory.unknownAuthor');
}

/**
 * The checks run from the special cases to the general one, and the first that fits answers. Chips
 * are filled only when changes of different groups come together.
 */
export function buildSummary(
  diff: VisualDiff | null,
  t: Translate,
  hasEarlier: boolean,
): { text: string; chips: string[] } {
  const only = (text: string): { text: string; chips: string[] } => ({ text, chips: [] });
  if (!diff) return only('');
  // Must come before the counting: a first version has no changes, yet isn't marked identical, so
  // it would end as a mixed summary of 0.
  if (diff.firstVersion) {
    return only(t(hasEarlier ? 'versionHistory.summaryPageAdded' : 'versionHistory.summaryFirstVersion'));
  }
  if (diff.identical) return only(t('versionHistory.summaryNoVisibleChanges'));
  const summary = summarize(diff.changes);
  const { headline } = summary;
  // `headline` is set only when there is exactly one change, so this wording needs no count.
  if (headline) return only(t(ONE_CHANGE[headline.kind], { thing: describeThing(headline, t) }));
  // CHANGE_GROUPS also sets the order of the chips. Two reworded and one added give the count 3
  // and two chips, the first with its number 2, the second in its singular form.
  const present = CHANGE_GROUPS.filter((group) => summary[group] > 0);
  const count = String(summary.total);
  if (present.length === 1) return only(t(MANY_CHANGES[present[0]!], { count }));
  return {
    text: t('versionHistory.summaryMixed', { count }),
    chips: present.map((group) => {
      const [one, many] = CHIPS[group];
      return summary[group] === 1 ? t(one) : t(many, { count: String(summary[group]) });
    }),
  };
}

/** Such as: the heading “Plans”. */
export function describeThing({ role, label }: Pick<VisualChange, 'role' | 'label'>, t: Translate): string {
  const thing = t(`versionHistory.thing.${role}`);
  return label ? t('versionHistory.thingNamed', { thing, label }) : thing;
}

/**
 * `names` may list fewer files than `count` tells of, or none at all; then the count alone is
 * given.
 */
export function describeChange(
  names: readonly string[],
  count: number,
  scope: 'file' | 'folder',
  t: Translate,
): string {
  if (scope === 'file') return t('versionHistory.editedThisFile');
  const [first] = names;
  if (first === undefined) {
    return count > 0
      ? t('versionHistory.changedFilesCount', { count: String(count) })
      : t('versionHistory.noFileChanges');
  }
  const name = decoded(first.split('/').at(-1)!);
  // The larger number wins, so that a short list doesn't understate the change: 2 names with a
  // count of 5 leave 4 others.
  const others = Math.max(names.length, count) - 1;
  return others > 0
    ? t('versionHistory.editedMany', { name, count: String(others) })
    : t('versionHistory.editedOne', { name });
}

/**
 * Groups stand in the order in which their labels first appear, as a Map keeps it. Nothing is
 * sorted here, so the caller's order decides.
 */
export function groupByDate<T extends Pick<FolderSnapshot, 'createdAt'>>(
  snapshots: readonly T[],
  t: Translate,
  locale?: string,
): [label: string, snapshots: T[]][] {
  const format = new Intl.DateTimeFormat(locale && toBcp47(locale), {
    month: 'short',
    day: 'numeric',
    year: 'numeric',
  });
  const now = Date.now();
  const today = new Date(now).toDateString();
  const yesterday = new Date(now - 24 * 3_600_000).toDateString();
  const groups = new Map<string, T[]>();
  for (const snapshot of snapshots) {
    const date = new Date(timeOf(snapshot.createdAt));
    const day = date.toDateString();
    // `format` throws on an invalid date, so that case is caught first and gets an empty label.
    // Days are compared in the device's own time zone.
    const label =
      day === today
        ? t('versionHistory.today')
        : day === yesterday
          ? t('versionHistory.yesterday')
          : Number.isNaN(date.getTime())
            ? ''
            : format.format(date);
    groups.set(label, [...(groups.get(label) ?? []), snapshot]);
  }
  return [...groups];
}

/**
 * Typed as a full Record, so a new kind of change doesn't compile until it has its words here.
 */
const ONE_CHANGE: Record<VisualChange['kind'], string> = {
  text: 'versionHistory.summaryOneReworded',
  added: 'versionHistory.summaryOneAdded',
  removed: 'versionHistory.summaryOneRemoved',
  style: 'versionHistory.summaryOneRestyled',
  attr: 'versionHistory.summaryOneRestyled',
};
const MANY_CHANGES: Record<ChangeGroup, string> = {
  reworded: 'versionHistory.summaryRewordedMany',
  restyled: 'versionHistory.summaryRestyledMany',
  added: 'versionHistory.summaryAddedMany',
  removed: 'versionHistory.summaryRemovedMany',
};
const CHIPS: Record<ChangeGroup, [one: string, many: string]> = {
  reworded: ['versionHistory.chipRewordedOne', 'versionHistory.chipReworded'],
  restyled: ['versionHistory.chipRestyledOne', 'versionHistory.chipRestyled'],
  added: ['versionHistory.chipAddedOne', 'versionHistory.chipAdded'],
  removed: ['versionHistory.chipRemovedOne', 'versionHistory.chipRemoved'],
};

/** The service's own words, also when they come inside its usual error answer. Empty where nobody has said anything to the person. */
export function failureText(error: unknown): string {
  // A browser tells of a lost connection in its own words.
  const text = error instanceof Error && !(error instanceof TypeError) ? error.message.trim() : '';
  try {
    // `Object` turns a parsed null into an empty object, which keeps the destructuring from
    // throwing. JSON without a text `message` gives an empty string.
    const { message } = Object(JSON.parse(text)) as { message?: unknown };
    return typeof message === 'string' ? message : '';
  } catch {
    // Text that isn't JSON counts as the message itself, unless it starts like markup.
    return text.startsWith('<') ? '' : text;
  }
}
