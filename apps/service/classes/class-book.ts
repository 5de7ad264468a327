// The classes of a workspace, the pages that were given to them, and who has opened and answered those. It lies with the
// workspace's files.
import { randomBytes, randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isInside } from '#shared/files/drive-path.ts';
import type { Assignment, ClassMember, StudentProgress, TeacherClass } from '#shared/service/classes.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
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
  unnamedAnswers: number;
}

/** Letters and digits that nobody takes for another when they read them from a wall. */
const CODE_LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
const CODE_LENGTH = 6;

export function classBookOf(workspace: Workspace): ClassBook {
  const known = opened.get(workspace) ?? read(workspace);
  opened.set(workspace, known);
  return known;
}

export function keepClassBook(workspace: Workspace): void {
  mkdirSync(join(workspace.store.root, APP_DIR), { recursive: true });
  writeFileSync(fileOf(workspace), JSON.stringify(classBookOf(workspace)));
}

export function newMembers(names: unknown): ClassMember[] {
  const texts = (Array.isArray(names) ? names : []).map((name) => String(name).trim()).filter(Boolean);
  return texts.map((name) => ({ id: randomUUID(), name }));
}

export function newClass(name: unknown, names: unknown): TeacherClass {
  return { id: randomUUID(), name: String(name ?? '').trim(), members: newMembers(names) };
}

export function newGivenPage(about: Pick<GivenPage, 'classId' | 'rel' | 'title'>): GivenPage {
  const code = [...randomBytes(CODE_LENGTH)].map((byte) => CODE_LETTERS[byte % CODE_LETTERS.length]).join('');
  return {
    ...{ ...about, id: randomUUID(), code, closedAt: null },
    ...{ opened: {}, answered: {}, rows: {}, tickets: {}, unnamedAnswers: 0 },
  };
}

export function assignmentOf(workspace: Workspace, given: GivenPage): Assignment {
  const { id, code, rel, title, closedAt, unnamedAnswers } = given;
  const progress = progressOf(workspace, given);
  return {
    ...{ id, code, title, closedAt, pageId: pageIdOf(workspace.store.keyOf(rel)), link: `/a/${code}` },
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
    ...{ name, position, openedAt: given.opened[id] ?? null, answeredAt: given.answered[id] ?? null },
  }));
}

export function classOf(workspace: Workspace, { classId }: GivenPage): TeacherClass | undefined {
  return classBookOf(workspace).classes.find(({ id }) => id === classId);
}

/** To be called when an item has moved: what was given to a class is still the same page. */
export function givenPagesMoved(workspace: Workspace, from: string, to: string): void {
  const moved = classBookOf(workspace).given.filter(({ rel }) => isInside(rel, from));
  for (const given of moved) given.rel = to + given.rel.slice(from.length);
  if (moved.length) keepClassBook(workspace);
}

const opened = new WeakMap<Workspace, ClassBook>();

function fileOf({ store }: Workspace): string {
  return join(store.root, APP_DIR, 'classes.json');
}

function read(workspace: Workspace): ClassBook {
  try {
    return JSON.parse(readFileSync(fileOf(workspace), 'utf8'));
  } catch {
    return sampleClasses(workspace.id, Date.now()) ?? { classes: [], given: [] };
  }
}
