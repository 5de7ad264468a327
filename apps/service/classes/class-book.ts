// The classes of a workspace, the pages that were given to them, and who has opened and answered those. It lies with the
// workspace's files.
import { randomBytes, randomUUID } from 'node:crypto';
import { isInside } from '#shared/files/drive-path.ts';
import type { Assignment, ClassMember, StudentProgress, TeacherClass } from '#shared/service/classes.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { sampleClasses } from './sample-classes.ts';

export interface ClassBook {
  classes: TeacherClass[];
  given: GivenPage[];
}

export interface GivenPage {
  id: string;
  code: string;
  classId: string;
  /** The page's path below the workspace. */
  rel: string;
  title: string | null;
  closedAt: string | null;
  /** When each student has picked their name, by the student's id. */
  opened: Record<string, string>;
  answered: Record<string, string>;
  /** The answers that each has sent, by their ids. */
  rows: Record<string, string[]>;
  /** Whose address holds which ticket. */
  tickets: Record<string, string>;
  /** The names that students have picked, by their ids: also of those who aren't in the class any more. */
  picked?: Record<string, string>;
  unnamedAnswers: number;
  /** When its page was published, if that was for classes alone. */
  forClasses?: string;
}

/** Letters and digits that nobody takes for another when they read them from a wall. */
const CODE_LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
const CODE_LENGTH = 6;
const LONGEST_NAME = 200;

export function classBookOf(workspace: Workspace): ClassBook {
  return books.of(workspace);
}

export function keepClassBook(workspace: Workspace): void {
  books.keep(workspace);
}

export function newMembers(names: unknown): ClassMember[] {
  const texts = (Array.isArray(names) ? names : [])
    .map((name) => String(name).trim().slice(0, LONGEST_NAME))
    .filter(Boolean);
  return texts.map((name) => ({ id: randomUUID(), name }));
}

/** The same for a class that is there: a student who had been taken out of it comes back as themselves, with what they have answered. */
export function returningMembers(workspace: Workspace, one: TeacherClass, names: unknown): ClassMember[] {
  const before = new Map<string, string>();
  // The newest page stands first, and counts.
  for (const { picked = {} } of classBookOf(workspace).given.filter(({ classId }) => classId === one.id)) {
    for (const [id, name] of Object.entries(picked)) {
      const isFree = !one.members.some((member) => member.id === id) && !before.has(nameKey({ name }));
      if (isFree) before.set(nameKey({ name }), id);
    }
  }
  return newMembers(names).map((member) => {
    const id = before.get(nameKey(member)) ?? member.id;
    before.delete(nameKey(member));
    return { ...member, id };
  });
}

export function newClass(name: unknown, names: unknown): TeacherClass {
  return { id: randomUUID(), name: String(name ?? '').trim(), members: newMembers(names) };
}

export function newGivenPage(about: Pick<GivenPage, 'classId' | 'rel' | 'title'>): GivenPage {
  const code = [...randomBytes(CODE_LENGTH)].map((byte) => CODE_LETTERS[byte % CODE_LETTERS.length]).join('');
  return {
    ...about,
    id: randomUUID(),
    code,
    closedAt: null,
    opened: {},
    answered: {},
    rows: {},
    tickets: {},
    unnamedAnswers: 0,
  };
}

export function assignmentOf(workspace: Workspace, given: GivenPage): Assignment {
  const { id, code, rel, title, closedAt, unnamedAnswers } = given;
  const progress = progressOf(workspace, given);
  return {
    id,
    code,
    title,
    closedAt,
    pageId: pageIdOf(workspace.store.keyOf(rel)),
    link: `/a/${code}`,
    className: classOf(workspace, given)?.name ?? '',
    counts: {
      opened: progress.filter(({ openedAt, answeredAt }) => openedAt || answeredAt).length,
      answered: progress.filter(({ answeredAt }) => answeredAt).length,
      members: progress.length,
      unnamedAnswers,
    },
  };
}

export function progressOf(workspace: Workspace, given: GivenPage): StudentProgress[] {
  return (classOf(workspace, given)?.members ?? []).map(({ id, name }, position) => ({
    name,
    position,
    openedAt: given.opened[id] ?? null,
    answeredAt: given.answered[id] ?? null,
  }));
}

export function classOf(workspace: Workspace, { classId }: GivenPage): TeacherClass | undefined {
  return classBookOf(workspace).classes.find(({ id }) => id === classId);
}

/** Names that a teacher takes for the same. */
export function nameKey({ name }: Pick<ClassMember, 'name'>): string {
  return oneLine(name).toLowerCase();
}

/** What was given to a class is still the same page, wherever it goes. The class stays where its teacher is. */
export function followedGivenPages(workspace: Workspace): WorkspaceBelonging {
  return {
    name: 'pages of classes',
    turn: 'first',
    moved(from, to) {
      const moved = classBookOf(workspace).given.filter(({ rel }) => isInside(rel, from));
      for (const given of moved) given.rel = to + given.rel.slice(from.length);
      if (moved.length) keepClassBook(workspace);
    },
  };
}

const books = keptRecord<ClassBook>(
  'classes.json',
  ({ id }) => sampleClasses(id, Date.now()) ?? { classes: [], given: [] },
);
