// Reports are printed by a browser, which a page of many answers keeps busy for long: two are printed at once.
import { turns } from '../../desktop/main/local-api/turns.ts';

/** Reports end by themselves before. */
const MOST_TURN_MS = 360_000;

export const inReportTurn = turns(2, MOST_TURN_MS);
