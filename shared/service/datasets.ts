// Who may use a dataset, as the service and the screens tell each other.

import type { CollectingPage, DatasetSummary } from '../responses/dataset-summary.ts';

export type DatasetRole = 'READER' | 'EDITOR';

/** "WORKSPACE": everybody who works there, beside those who are named. */
export type DatasetScope = 'MEMBERS' | 'WORKSPACE';

export interface DatasetMember {
  userId: string;
  displayName: string;
  email: string | null;
  avatarUrl: string | null;
  role: DatasetRole;
}

export interface DatasetMembers {
  accessScope: DatasetScope;
  members: DatasetMember[];
}

/** Whoever works in a dataset's workspace decides on it; those who were added only see theirs. */
export interface DatasetRoutes {
  /** Of one workspace, or of all. */
  'GET /datasets': { answer: DatasetSummary[] };
  'POST /datasets': {
    body: { name: string; workspaceId: string; folderId?: string | null; createdFromPageId?: string | null };
    answer: { id: string };
  };
  'PATCH /datasets/:dataset': { body: { name: string }; answer: { name: string } };
  'DELETE /datasets/:dataset': { answer: unknown };
  'GET /datasets/:dataset/members': { answer: DatasetMembers };
  'POST /datasets/:dataset/members': {
    body: { role: DatasetRole; userId?: string; email?: string };
    answer: unknown;
  };
  'PATCH /datasets/:dataset/members/:person': { body: { role: DatasetRole }; answer: unknown };
  'DELETE /datasets/:dataset/members/:person': { answer: unknown };
  'PATCH /datasets/:dataset/access-scope': { body: { accessScope: DatasetScope }; answer: unknown };
}

export interface CollectingRoutes {
  /** The pages that collect answers. */
  'GET /datasets/overview': { answer: CollectingPage[] };
}
