// Sharing a page of the local workspace with other people's devices, as its screens ask for it.
import type { PackageDependency, ShareRole } from '../crypto/share/manifest.ts';
import type { FoundPerson } from '../crypto/share/service-routes.ts';

export interface PrivateShareBridge {
  prepare(request: { key: string; includeAnswers?: boolean }): Promise<SharePreparation | ShareAnswer>;
  lookup(request: { emails: string[] }): Promise<FoundPerson[]>;
  send(request: {
    key: string;
    people: { email: string; role: string }[];
    includeAnswers?: boolean;
    note?: string;
  }): Promise<ShareAnswer>;
  status(key: string): Promise<PrivateShareStatus | null>;
  update(key: string): Promise<ShareAnswer>;
  stop(key: string): Promise<ShareAnswer>;
  reply(request: { key: string; includeAnswers?: boolean; note?: string }): Promise<ShareAnswer>;
  review(request: { shareId: string; packageId: string }): Promise<ReviewData | null>;
  apply(request: {
    shareId: string;
    packageId: string;
    decision: ReviewDecision;
    pages?: Record<string, string>;
    takeFiles?: string[];
  }): Promise<ShareAnswer>;
  /** What has landed since somebody last listened, told once. */
  landed(): Promise<LandedPackage[]>;
  onChanged(hear: (change: { received: LandedPackage[] }) => void): () => void;
}

/** Whether pages can be shared privately now, and if not, what is missing. Without a service no door shows. */
export type PrivateSharing = 'ready' | 'signed-out' | 'no-keys' | 'no-service';

export type ReviewDecision = 'accept' | 'copy' | 'discard';

/** What would travel with an item. */
export interface SharePreparation {
  ok: true;
  title: string;
  root: string;
  files: number;
  bytes: number;
  pages: number;
  pictures: number;
  /** The comments on its pages that go along, where there are any. */
  comments?: number;
  dependencies: PackageDependency[];
}

/** A package that has arrived and lies in the workspace. */
export interface LandedPackage {
  shareId: string;
  kind: 'send' | 'reply' | 'update';
  /** The sender's name. */
  from: string;
  title: string;
  /** The folder, relative to the workspace, in which the item lies on this computer. */
  copyRel: string;
  /** Its page that opens first, or the one that came back, relative to the workspace. */
  page: string;
  files: number;
  comments: number;
}

/** A page in three versions: as it was sent, as it is here, and as it came back. Null where it is absent. */
export interface ReviewPage {
  path: string;
  base: string | null;
  mine: string | null;
  theirs: string | null;
}

/** A reply, or an update of a copy that was edited here, before it is taken in. The maps give digests by path. */
export interface ReviewData {
  role: ShareRole;
  from: string;
  note?: string;
  pages: ReviewPage[];
  base: Record<string, string>;
  mine: Record<string, string>;
  theirs: Record<string, string>;
  newComments: number;
  /** To the forms of its pages. */
  newAnswers: number;
}

export interface ShareAnswer {
  ok: boolean;
  error?: string;
  [field: string]: unknown;
}

export interface PrivateShareStatus {
  outdated: boolean;
  stopped: boolean;
  shareId: string;
  side: string;
  title: string;
  owner: { userId: string; name: string };
  myRole: string | null;
  recipients: { name: string; role: string }[];
  itemKey: string;
  pendingReplies: {
    shareId: string;
    packageId: string;
    from: string;
    role: string;
    at: number | string;
    comments: number;
  }[];
  /** Of a received copy that is shared on: how it stands as the other of the two. */
  other?: PrivateShareStatus;
}
