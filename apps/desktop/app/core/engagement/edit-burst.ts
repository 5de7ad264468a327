// How much is edited while one place is open: numbers and element ids, never a word of the page.

export interface EditBurst {
  /** Ids of elements. */
  touched: Set<string>;
  elementsOnPage: number;
  /** Changes that reached the page. */
  commits: number;
  kindText: number;
  kindFormat: number;
  kindStructure: number;
  kindDelete: number;
  kindInsert: number;
  /** Characters added, less those removed. */
  netCharDelta: number;
  undos: number;
  undoMaxDepth: number;
  aiUndos: number;
  aiEdits: number;
  interacted: boolean;
  /** An edit was counted that has not reached the page. */
  pendingChange: boolean;
  firstEditAt: number | null;
}

export type EditKind = 'text' | 'format' | 'structure' | 'delete' | 'insert';

export interface ElementChange {
  eleId?: string | null;
  /** Lengths of its text. */
  beforeLen: number;
  afterLen: number;
}

export function newBurst(): EditBurst {
  return {
    touched: new Set(),
    elementsOnPage: 0,
    commits: 0,
    kindText: 0,
    kindFormat: 0,
    kindStructure: 0,
    kindDelete: 0,
    kindInsert: 0,
    netCharDelta: 0,
    undos: 0,
    undoMaxDepth: 0,
    aiUndos: 0,
    aiEdits: 0,
    interacted: false,
    pendingChange: false,
    firstEditAt: null,
  };
}

export function countKind(burst: EditBurst, kind: string, now: number): void {
  burst.interacted = true;
  burst.pendingChange = true;
  burst.firstEditAt ??= now;
  burst[KIND_FIELDS[kind as EditKind] ?? 'kindInsert']++;
}

export function countChange(burst: EditBurst, { eleId, beforeLen, afterLen }: ElementChange): void {
  burst.interacted = true;
  burst.pendingChange = false;
  burst.commits++;
  if (eleId) burst.touched.add(eleId);
  burst.netCharDelta += lengthOf(afterLen) - lengthOf(beforeLen);
}

export function countUndo(burst: EditBurst, isOfAi: boolean, depth: number): void {
  burst.interacted = true;
  burst.undos++;
  burst.undoMaxDepth = Math.max(burst.undoMaxDepth, depth);
  if (isOfAi) burst.aiUndos++;
}

/** The properties of "edit_burst", but for the segment's number. */
export function burstProperties(burst: EditBurst, startedAt: number, msSinceGen: number | null) {
  const { commits, kindText, kindFormat, kindStructure, kindDelete, kindInsert, firstEditAt } = burst;
  return {
    elementsTouched: burst.touched.size,
    elementsOnPage: burst.elementsOnPage,
    commits,
    kindText,
    kindFormat,
    kindStructure,
    kindDelete,
    kindInsert,
    netCharDelta: Math.round(burst.netCharDelta),
    undos: burst.undos,
    undoMaxDepth: burst.undoMaxDepth,
    aiUndos: burst.aiUndos,
    msToFirstEdit: firstEditAt === null ? 0 : Math.round(firstEditAt - startedAt),
    msSinceGen,
    aiEdits: burst.aiEdits,
  };
}

const KIND_FIELDS = {
  text: 'kindText',
  format: 'kindFormat',
  structure: 'kindStructure',
  delete: 'kindDelete',
  insert: 'kindInsert',
} as const;

function lengthOf(value: number): number {
  return Number.isFinite(value) ? value : 0;
}
