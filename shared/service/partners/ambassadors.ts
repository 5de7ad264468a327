// People who show the program to others where they live and work. What they see themselves stands first, what staff see after it.
import type { CurrentTerms, DecisionWords, Filed, Signed } from './applications.ts';
import type { ListPage, ListQuery } from './staff-lists.ts';

export const AUDIENCE_SIZE_BANDS = ['UNDER_1K', '1K_10K', '10K_50K', '50K_250K', 'OVER_250K'] as const;
export type AudienceSizeBand = (typeof AUDIENCE_SIZE_BANDS)[number];

export interface AmbassadorApplicationRequest extends Signed {
  plan: string;
  country: string;
  audienceSizeBand?: AudienceSizeBand;
  otherLinks?: string;
  /** By the network's key. */
  socialHandles: Record<string, string>;
  /** Of the one that is sent again. */
  applicationId?: string;
}

export interface AmbassadorApplication
  extends Omit<AmbassadorApplicationRequest, 'applicationId' | 'signatureImage'>,
    Filed {}

export type AmbassadorStatus = 'ACTIVE' | 'AT_RISK' | 'GRADUATED' | 'SUSPENDED' | 'REVOKED';

export interface Ambassador {
  id: string;
  status: AmbassadorStatus;
  since: string;
}

export const ACTIVITY_TYPES = [
  'GROUP',
  'EVENT',
  'WORKSHOP',
  'MENTOR',
  'TRANSLATE',
  'TEMPLATE',
  'VIDEO',
  'SOCIAL',
  'WRITTEN',
  'REVIEW',
  'FEEDBACK',
] as const;
export type ActivityType = (typeof ACTIVITY_TYPES)[number];
export type ActivityStatus = 'SUBMITTED' | 'VERIFIED' | 'REJECTED';

/** Something that an ambassador has done for the program. */
export interface AmbassadorActivity {
  id: string;
  type: ActivityType;
  status: ActivityStatus;
  title: string;
  url: string | null;
  createdAt: string;
}

export interface AmbassadorMe {
  /** Whoever asks. */
  personId?: string;
  application: AmbassadorApplication | null;
  ambassador: Ambassador | null;
  activities: AmbassadorActivity[];
  terms: CurrentTerms;
}

export interface AmbassadorRoutes {
  'GET /ambassador/me': { answer: AmbassadorMe };
  'POST /ambassador/apply': { body: AmbassadorApplicationRequest; answer: unknown };
}

/** A row of staff's list. */
export interface AmbassadorApplicationRow
  extends Pick<AmbassadorApplication, 'id' | 'status' | 'country' | 'audienceSizeBand' | 'createdAt'> {
  name: string;
}

export interface AmbassadorRow extends Ambassador {
  name: string;
  country: string;
  /** The verified ones. */
  activityCount: number;
}

export interface ActivityRow extends AmbassadorActivity {
  ambassadorId: string;
  ambassadorName: string;
}

export interface AmbassadorStaffRoutes {
  'GET /sys-admin/ambassadors/applications': { query: ListQuery; answer: ListPage<AmbassadorApplicationRow> };
  'GET /sys-admin/ambassadors/applications/:application': { answer: AmbassadorApplication & { name: string } };
  /** `action` is an `ApplicationAction`. */
  'POST /sys-admin/ambassadors/applications/:application/:action': {
    body: DecisionWords;
    answer: unknown;
  };
  'GET /sys-admin/ambassadors/ambassadors': { query: ListQuery; answer: ListPage<AmbassadorRow> };
  /** `action` is a `PartnerAction`. */
  'POST /sys-admin/ambassadors/ambassadors/:ambassador/:action': { answer: unknown };
  'GET /sys-admin/ambassadors/activities': { query: ListQuery; answer: ListPage<ActivityRow> };
  /** `action` is "verify" or "reject". */
  'POST /sys-admin/ambassadors/activities/:activity/:action': { answer: unknown };
}
