// Sharing a page of the local workspace with other people's devices, as its screens ask for it.

export interface PrivateShareBridge {
  prepare(request: { key: string; includeAnswers?: boolean }): Promise<ShareAnswer>;
  lookup(request: { emails: string[] }): Promise<unknown[]>;
  send(request: {
    key: string;
    people: { email: string; role: string }[];
    includeAnswers?: boolean;
    note?: string;
  }): Promise<ShareAnswer>;
  status(key: string): Promise<PrivateShareStatus | null>;
  update(key: string): Promise<ShareAnswer>;
  stop(key: string): Promise<ShareAnswer>;
  reply(request: { key: string; note?: string }): Promise<ShareAnswer>;
  review(request: { shareId: string; packageId: string }): Promise<unknown>;
  apply(request: {
    shareId: string;
    packageId: string;
    decision: 'accept' | 'copy' | 'discard';
    pages?: Record<string, string>;
    takeFiles?: string[];
  }): Promise<ShareAnswer>;
  onChanged(hear: (change: { received: unknown[] }) => void): () => void;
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
}
