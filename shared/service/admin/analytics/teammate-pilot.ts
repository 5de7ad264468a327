// The teams that use the teammate, each judged against the same bars.
import type { SheetWindow } from './window.ts';

export interface PilotTeams {
  window: SheetWindow;
  bars: { minActiveComputers: number; retainedWeeks: number };
  overview: Record<'pilot' | 'all', PilotOverview>;
  flow: Record<'pilot' | 'all', PilotFlow>;
  teams: PilotTeam[];
}

export interface PilotOverview {
  teams: number;
  clearTeams: number;
  installedTeams: number;
  retainedTeams: number;
  safety: { unsafe: number; toCheck: number };
  ended: number;
  success: number;
  firstOffer: Spread;
  delivery: Spread;
}

export interface Spread {
  n: number;
  p50: number | null;
  p90: number | null;
}

export type PilotFlow = Record<'asked' | 'looked' | 'offered' | 'delivered', number>;

export interface PilotNote {
  pilot: boolean;
  payment: 'paid' | 'committed' | 'no' | null;
}

export interface PilotTeam extends PilotNote {
  workspaceId: string;
  name: string;
  kind: 'personal' | 'team';
  installed: { activeComputers: number };
  /** Asks in each of the last four, the oldest first. */
  weeks: [number, number, number, number];
  safety: { unsafe: number; toCheck: number };
  /** Of the asks in the range, as those of the flow. */
  ended: number;
  delivered: number;
  flow: PilotFlow;
}
