// Photos that are handed out by a link, as the service knows them: what is in them is sealed under a key that only stands in
// the address.

/** Everybody takes the originals at once, or the sender decides about each request. */
export type PickMode = 'open' | 'approve';

export type PickDecision = 'approve' | 'decline';

export type PickRequestStatus = 'pending' | 'approved' | 'declined';

/** One of the sender's own links. */
export interface PickLinkView {
  id: string;
  /** The page of the link; its key is added to it. */
  base: string;
  /** Sealed. */
  card: string;
  mode: PickMode;
  /** How many photos it shows. */
  count: number;
  /** Those whose originals are with the service. */
  originals: number[];
  opens: number;
  expiresAt: string;
  requests: PickRequestView[];
}

export interface PickRequestView {
  id: string;
  status: PickRequestStatus;
  /** The photos that are asked for. */
  items: number[];
  /** Sealed. */
  note: string | null;
  /** How many originals have been fetched. */
  taken: number;
  createdAt: string;
}

/** What a visitor is told. */
export interface VisitedLink extends Pick<PickLinkView, 'card' | 'mode' | 'count' | 'expiresAt'> {}

export interface VisitedRequest extends Pick<PickRequestView, 'status' | 'items'> {
  /** Those of them that can be fetched now. */
  there: number[];
}
