// The ad agent: a conversation with cards in its answers, the ad accounts that it works with, and the cap on what it spends.
// Money is in whole units of the currency, with cents as a fraction.

export type AdNetwork = 'google' | 'meta';

export interface CorvaneMessage {
  id: string;
  role: 'user' | 'assistant';
  /** Markdown; empty while nothing has arrived. */
  content: string;
  cards: CorvaneCard[];
  status: 'done' | 'streaming' | 'error';
  kind: 'chat' | 'morning';
  createdAt: string;
  /** It has arrived since the screen opened. */
  fresh?: boolean;
}

export type CorvaneCard =
  ActionCard | NumbersCard | BudgetCard | AdsCard | PageCard | TestCard | (CardName & { type: 'connect' });

/** A card takes the place of the one with its type and its name. */
interface CardName {
  id?: string;
  slug?: string;
}

/** Something that the agent proposes, or has done. */
export interface ActionCard extends CardName {
  type: 'action';
  title: string;
  reason: string;
  network: AdNetwork;
  status: 'proposed' | 'applied' | 'undone';
}

export interface NumbersCard extends CardName {
  type: 'numbers';
  title: string;
  funnel: FunnelRow;
  spent: number;
  currency: string;
}

export interface BudgetCard extends CardName {
  type: 'budget';
  budget: CorvaneBudget;
}

export interface AdsCard extends CardName {
  type: 'ads';
  ads: { network: AdNetwork; headline: string; text: string; countries: string[]; isRunning: boolean }[];
}

export interface PageCard extends CardName {
  type: 'page';
  title: string;
  /** Missing until it is written. */
  html?: string;
}

export interface TestCard extends CardName {
  type: 'test';
  title: string;
  status: 'running' | 'decided';
  variants: { name: string; visited: number; started: number; isAhead: boolean }[];
}

/** How many people came how far. */
export interface FunnelRow {
  visited: number;
  started: number;
  saved: number;
  week2: number;
  /** So many came early enough for the second week. */
  week2Eligible: number;
}

export interface CorvaneBudget {
  monthlyCap: number;
  spent: number;
  currency: string;
  byNetwork: Record<AdNetwork, number>;
}

export interface AdConnection {
  status: 'none' | 'choose' | 'connected';
  /** The chosen one. */
  accountId: string | null;
  accounts: { id: string; name: string }[];
  syncedAt: string | null;
}

export type CorvaneConnections = Record<AdNetwork, AdConnection>;

export interface CorvaneBusiness {
  name: string;
  monthlyCap: number;
  currency: string;
}

export interface CorvaneState {
  messages: CorvaneMessage[];
  connections: CorvaneConnections;
  budget: CorvaneBudget;
  business: CorvaneBusiness;
  funnel: FunnelRow;
  /** Only the owner changes accounts and the cap. */
  isOwner: boolean;
}

/** An answer on its way. None has a field `done`, by which other streams of the service end. */
export type CorvaneEvent =
  | { type: 'user'; message: CorvaneMessage }
  | { type: 'start'; messageId: string }
  | { type: 'chunk'; text: string }
  | { type: 'activity'; text: string }
  | { type: 'card'; card: CorvaneCard }
  | { type: 'end'; message: CorvaneMessage }
  | { type: 'error'; code: string };

export interface CorvaneRoutes {
  'GET /corvane': { answer: CorvaneState };
  /** Answers event by event. */
  'POST /corvane/messages': { body: { text: string }; answer: unknown };
  'POST /corvane/accounts/:network': {
    body: { accountId: string };
    answer: Pick<CorvaneState, 'connections'>;
  };
  'POST /corvane/sync': { answer: Pick<CorvaneState, 'connections' | 'budget'> };
  'PATCH /corvane/settings': {
    body: { monthlyCap: number };
    answer: { monthlyCap: number; budget: CorvaneBudget };
  };
}
