// What teachers have given, and which answers the panel was asked about again. It lies with the workspace's files.
import { join } from 'node:path';
import { isInside } from '#shared/files/drive-path.ts';
import type { TeacherGrade } from '#shared/responses/grading.ts';
import { APP_DIR } from '../../../desktop/main/workspace/local-store.ts';
import { datasetsOf } from '../../forms/form-datasets.ts';
import type { WorkspaceBelonging } from '../../workspaces/belongings.ts';
import { readKept, writeKept } from '../../workspaces/kept-record.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';

export interface KeptMark {
  teacher?: TeacherGrade;
  /** In milliseconds. */
  askedAgainAt?: number;
}

export interface KeptMarks {
  /** By `markKey`. */
  marks: Map<string, KeptMark>;
  /** Grows with each change. */
  version: number;
}

/** A mark belongs to one stored answer and one of its questions. */
export function markKey(rowId: string, questionId: string): string {
  return JSON.stringify([rowId, questionId]);
}

export function marksOf(workspace: Workspace): KeptMarks {
  const known = opened.get(workspace) ?? { marks: read(workspace), version: 0 };
  opened.set(workspace, known);
  return known;
}

export function keepMark(workspace: Workspace, key: string, change: KeptMark): void {
  const kept = marksOf(workspace);
  kept.marks.set(key, { ...kept.marks.get(key), ...change });
  kept.version++;
  writeKept(fileOf(workspace), [...kept.marks]);
}

/** What was given for answers goes where they go: with their page, into another workspace. */
export function followedMarks(workspace: Workspace): WorkspaceBelonging {
  return {
    name: 'marks',
    moved() {},
    async carried(_from, to) {
      const datasets = datasetsOf(to.workspace);
      const own = (await datasets.entries()).filter(({ page }) => isInside(page, to.rel));
      for (const { id } of own) {
        const rows = new Set((await datasets.rowsOf(id)).map((row) => row.id));
        for (const [key, mark] of marksOf(workspace).marks) {
          if (rows.has(JSON.parse(key)[0])) keepMark(to.workspace, key, mark);
        }
      }
    },
  };
}

const opened = new WeakMap<Workspace, KeptMarks>();

function fileOf({ store }: Workspace): string {
  return join(store.root, APP_DIR, 'marks.json');
}

function read(workspace: Workspace): KeptMarks['marks'] {
  return new Map(readKept<[string, KeptMark][]>(fileOf(workspace)));
}
