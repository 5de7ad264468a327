// What the staff have done to people, workspaces and pages, and why.

export interface AuditEntry {
  at: string;
  /** The id of whoever did it. */
  by: string;
  /** The id of the person, workspace or page. */
  about: string;
  did:
    | 'lookup'
    | 'suspend'
    | 'reinstate'
    | 'rename'
    | 'address'
    | 'folder-member'
    /** Into a page, while looking for something to repair. */
    | 'look'
    | 'repair'
    | 'unpublish'
    | 'restore';
  why: string;
}
