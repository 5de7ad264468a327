// One entry of a folder listing, as the service and the workspace on this computer both answer it.

/** What the person may do with an item. Services always send these; other flags may stand beside them. */
export interface ItemPermissions {
  read: boolean;
  write: boolean;
  create: boolean;
  move: boolean;
  delete: boolean;
  'element-edit': boolean;
  [action: string]: boolean | undefined;
}

export interface TreeNode {
  name: string;
  type: 'folder' | 'file';
  /** The drive path. Nested entries may lack it: then it is the parent's path, "/" and the name. */
  path?: string;
  /** Files only, in bytes. */
  size?: number;
  /** Folders of a deep listing. One for which that had no room has none: nobody knows then what it holds. */
  children?: TreeNode[];
  /** Milliseconds since the epoch, or a date text. */
  createdAt?: number | string;
  updatedAt?: number | string;
  /** Files only: the address of a small picture, or the empty text. */
  thumbnailUrl?: string;
  /** Pages only: "doc", "slides", "sheet" or "page". */
  pageKind?: string;
  permissions?: Partial<ItemPermissions>;
  /** The person's role on the item, such as "OWNER" or "VIEWER". */
  effectiveRole?: string;
  /** Begins "PUBLISHED" for a published file. */
  publishStatus?: string;
  /** Published pages: saved since in another form than the one that people see. */
  changedSinceLive?: boolean;
  /** Pages with answers, for those who may read them; those of the last seven days among them. */
  responseCount?: number;
  responsesThisWeek?: number;
  hasOtherMembers?: boolean;
  owner?: unknown;
}
