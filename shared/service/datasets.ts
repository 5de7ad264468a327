// Who may use a dataset, as the service and the screens tell each other.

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
