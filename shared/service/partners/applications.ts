// What the applications to all programmes for partners have in common: how one is signed, what has become of it, and the
// terms that it accepts.

export type ApplicantType = 'INDIVIDUAL' | 'ORGANIZATION';

export type ApplicationStatus = 'PENDING' | 'CHANGES_REQUESTED' | 'APPROVED' | 'DECLINED' | 'REVOKED';

/** At the end of each application. */
export interface Signed {
  agreedToTerms: boolean;
  declarationAgreed: boolean;
  signatureName: string;
  /** A PNG as a data address. */
  signatureImage?: string;
}

export const SIGNATURE_MAX_BYTES = 200 * 1024;

/** What the service adds to an application that it keeps. */
export interface Filed {
  id: string;
  status: ApplicationStatus;
  /** Why it was declined, or what has to change. */
  reason: string | null;
  createdAt: string;
}

/** What goes with the staff's decision about one. */
export interface DecisionWords {
  reason: string;
  /** When the application was sent that they have looked at. */
  seen?: string;
}

/** What staff do with one. */
export type ApplicationAction = 'approve' | 'decline' | 'request-changes';

/** What staff do with somebody who was accepted. */
export type PartnerAction = 'suspend' | 'reinstate' | 'revoke';

export interface TermsVersion {
  version: number;
  isCurrent: boolean;
  /** A day. */
  effectiveDate: string;
  summary?: string;
}

/** Those in force, as markdown. */
export interface CurrentTerms {
  version: number;
  effectiveDate: string;
  text: string;
}
