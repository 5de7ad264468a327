// What is said between somebody who cannot open a page, the service, and the person who may let them in.

export const ACCESS_ROLES = ['VIEWER', 'EDITOR'] as const;
export type AccessRole = (typeof ACCESS_ROLES)[number];

/** How widely access is given: to the page alone, to the project that it belongs to, or to its whole workspace. */
export const ACCESS_SCOPES = ['page', 'project', 'workspace'] as const;
export type AccessScope = (typeof ACCESS_SCOPES)[number];

export const ACCESS_MESSAGE_MAX = 500;

export interface AccessWish {
  /** The page's address. */
  link: string;
  role: AccessRole;
  message?: string;
}

/** A request as the person who decides it sees it. */
export interface AccessRequestView {
  id: string;
  status: 'PENDING' | 'APPROVED' | 'DENIED';
  requester: { name: string; email: string | null };
  /** What was asked for; after an approval, what was given. */
  role: AccessRole;
  message: string;
  page: { name: string; canShare?: boolean };
  project: { name: string; canShare: boolean } | null;
  workspace: { name: string; slug?: string };
}

export interface AccessRequestRoutes {
  /** The status 429 means that the person has asked too often. */
  'POST /access-requests': { body: AccessWish; answer: unknown };
  'GET /access-requests/:request': { answer: AccessRequestView };
  'POST /access-requests/:request/approve': {
    body: { role: AccessRole; scope: AccessScope };
    answer: AccessRequestView;
  };
  'POST /access-requests/:request/deny': { answer: AccessRequestView };
}
