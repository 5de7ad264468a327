// What a page of a published site hears of its visitor: their role on one dataset. The service's hidden page "auth-probe" tells
// it to the page that frames it.

export const ROLE_PROBE = 'lumivex:role-probe';

export interface RoleAnswer {
  role: string | null;
  /** Where the visitor sees the dataset. */
  viewUrl: string | null;
}

export interface RoleProbeMessage extends RoleAnswer {
  type: typeof ROLE_PROBE;
  /** The dataset's public id, as it was asked. */
  ds: string;
}
