// One answer to a page's form or quiz as windows list it.

export interface FormSubmission {
  id: string;
  pageId: string | null;
  data: Record<string, unknown>;
  isTest: boolean;
  submitterUserId: string | null;
  submitterUserDisplayName: string | null;
  submittedAt: Date | string;
  metadata: Record<string, unknown>;
  identityVerified: boolean;
  identityMethod: string | null;
  verifiedEmail: string | null;
}
