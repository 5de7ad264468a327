// The classes of a workspace, the pages that were given to them, and who has opened and answered those. It lies with the
// workspace's files. A school gives thousands of pages, and whole classes come at once: what they do with a page has a file of its own.
import { randomBytes, randomUUID } from 'node:crypto';
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { isInside } from '#shared/files/drive-path.ts';
import type { Assignment, ClassMember, StudentProgress, TeacherClass } from '#shared/service/classes.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { codeOf } from '../../desktop/main/files/atomic-write.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { sampleClasses } from './sample-classes.ts';

export interface ClassBook {
  classes: TeacherClass[];
  given: GivenPage[];
}

export interface GivenPage extends PageUse {
  id: string;
  code: string;
  classId: string;
  /** The page's path below the workspace. */
  rel: string;
  title: string | null;
  closedAt: string | null;
  /** When its page was published, if that was for classes alone. */
  forClasses?: string;
}

/** What students have done with it. */
interface PageUse {
  /** When each student has picked their name, by the student's id. */
  opened: Record<string, string>;
  answered: Record<string, string>;
  /** The answers that each has sent, by their ids. */
  rows: Record<string, string[]>;
  /** Whose address holds which ticket. */
  tickets: Record<string, string>;
  /** The names that students have picked, by their ids: also of those who aren't in the class any more. */
  picked?: Record<string, string> | undefined;
  unnamedAnswers: number;
}

/** Letters and digits that nobody takes for another when they read them from a wall. */
const CODE_LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
const CODE_LENGTH = 6;
const LONGEST_NAME = 200;

export function classBookOf(workspace: Workspace): ClassBook {
  const known = books.get(workspace);
  if (known) return known;
  const first = () => sampleClasses(workspace.id, Date.now()) ?? { classes: [], given: [] };
  const book = readKept<ClassBook>(pathIn(workspace, 'classes.json')) ?? first();
  const kept = new Set(namesIn(pathIn(workspace, USES)));
  for (const given of book.given) {
    if (!kept.has(`${given.id}.json`)) continue;
    Object.assign(given, readKept<PageUse>(fileOfUse(workspace, given)));
    apart.add(given);
  }
  books.set(workspace, book);
  return book;
}

/** To be called after each change of the classes, and of what they were given. */
export function keepClassBook(workspace: Workspace): void {
  const { classes, given } = classBookOf(workspace);
  const facts = given.map((one) => (apart.has(one) ? { ...one, ...unused() } : one));
  writeKept(pathIn(workspace, 'classes.json'), { classes, given: facts });
}

/** To be called after each change of what students have done with a page. */
export function keepPageUse(workspace: Workspace, given: GivenPage): void {
  const { opened, answered, rows, tickets, picked, unnamedAnswers } = given;
  const use: PageUse = { opened, answered, rows, tickets, picked, unnamedAnswers };
  writeKept(fileOfUse(workspace, given), use);
  apart.add(given);
}

/** The class book no longer has it. */
export function forgetPageUse(workspace: Workspace, given: GivenPage): void {
  rmSync(fileOfUse(workspace, given), { force: true });
}

const books = new WeakMap<Workspace, ClassBook>();
/** Those whose use has a file of its own. Older ones have it in the book until somebody comes to them. */
const apart = new WeakSet<GivenPage>();
const USES = 'class-pages';

function fileOfUse(workspace: Workspace, { id }: GivenPage): string {
  return join(pathIn(workspace, USES), `${id}.json`);
}

function pathIn({ store }: Workspace, name: string): string {
  return join(store.root, APP_DIR, name);
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return [];
    throw error;
  }
}

function unused(): PageUse {
  return { opened: {}, answered: {}, rows: {}, tickets: {}, picked: {}, unnamedAnswers: 0 };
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
  return { ...about, id: randomUUID(), code, closedAt: null, ...unused() };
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
