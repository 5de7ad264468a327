// Where in the program generations were asked for.
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { labelFor } from '../sheet/labels.ts';

/**
 * Keys are the doors as the answer names them, hence the mix of underscores and hyphens; changing
 * one here would lose its label.
 */
const DOOR_LABEL: Readonly<Record<string, string>> = {
  app: 'The create screen',
  chat: 'Chat, as a build',
  chat_file: 'Chat, as a file',
  feed: 'The public feed',
  editor: 'The editor',
  drive: 'The drive',
  rail: 'The side bar',
  link: 'A link',
  course: 'A course',
  'open-problem': 'An open problem',
  'composer-chip': 'A suggestion',
  whats_new: '“What’s new”',
  unknown: 'Not recorded',
};

export const doorLabel = (door: string): string => labelFor(DOOR_LABEL, door);

/**
 * `door` stays beside its label as the key. The rows are new objects in a new array, so sorting
 * them leaves the answer's own order alone.
 */
export interface DoorRow {
  door: string;
  label: string;
  made: number;
}

/** The most used first. */
export const doorTotals = ({ doors }: Pick<GenerationStats, 'doors'>): DoorRow[] =>
  doors.map(({ door, made }) => ({ door, label: doorLabel(door), made })).sort((a, b) => b.made - a.made);
