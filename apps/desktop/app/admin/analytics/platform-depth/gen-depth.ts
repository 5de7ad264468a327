// What the service answers about how deeply people use the AI.
import type {
  ActorFilter,
  Breakdown,
  Concentration,
  GenDay,
  GenDepth,
  GeneratorsDay,
  GenTotals,
  RunsPerUserBucket,
} from '#shared/service/admin/analytics/platform-depth.ts';
import { asArrOf, asBool, asNum, asNumOrNull, asRecord, asStr, orNull } from './contract.ts';

/**
 * Any text is taken for `people`; only its being a text is checked.
 */
const parseActorFilter = asRecord<ActorFilter>({ people: asStr, excluded: asArrOf(asStr) });

/**
 * Each total can be null by itself, for example the median while the runs are known. That is apart
 * from `totals` being null as a whole.
 */
const parseGenTotals = asRecord<GenTotals>({
  runs: asNumOrNull,
  distinctUsers: asNumOrNull,
  distinctWorkspaces: asNumOrNull,
  meanRunsPerUser: asNumOrNull,
  medianRunsPerUser: asNumOrNull,
});

const parseGenDay = asRecord<GenDay>({
  date: asStr,
  runs: asNum,
  distinctUsers: asNum,
  distinctWorkspaces: asNum,
  completed: asNum,
  failed: asNum,
  cancelled: asNum,
});

/**
 * A share may be null although its runs are known, so whoever shows it needs a text for that.
 */
const parseConcentration = asRecord<Concentration>({
  totalRuns: asNum,
  totalUsers: asNumOrNull,
  top1Runs: asNum,
  top1Pct: asNumOrNull,
  top5Runs: asNum,
  top5Pct: asNumOrNull,
  top10Runs: asNum,
  top10Pct: asNumOrNull,
  truncated: asBool,
});

/**
 * `maxRuns` is null for a bucket that is open at the top.
 */
const parseRunsPerUserBucket = asRecord<RunsPerUserBucket>({
  bucket: asStr,
  users: asNum,
  minRuns: asNum,
  maxRuns: asNumOrNull,
});

const parseGeneratorsDay = asRecord<GeneratorsDay>({
  date: asStr,
  newGenerators: asNum,
  returningGenerators: asNum,
});

/**
 * Both breakdowns have the same shape; only their path in an error tells them apart.
 */
const parseBreakdown = asRecord<Breakdown>({ key: asStr, runs: asNum, distinctUsers: asNum });
const parseByActorType = asArrOf(parseBreakdown);
const parseByCallId = asArrOf(parseBreakdown);

/**
 * Fields in orNull may be null but not missing. The others, such as the window and
 * `perUserTruncated`, always need a value. The order here decides which of several wrong fields is
 * named.
 */
const genDepth = asRecord<GenDepth>({
  windowDays: asNum,
  since: asStr,
  actorFilter: parseActorFilter,
  kAnonMinWorkspaces: asNum,
  degraded: asArrOf(asStr),
  totals: orNull(parseGenTotals),
  series: orNull(asArrOf(parseGenDay)),
  concentration: orNull(parseConcentration),
  runsPerUserHistogram: orNull(asArrOf(parseRunsPerUserBucket)),
  perUserTruncated: asBool,
  newVsReturning: orNull(asArrOf(parseGeneratorsDay)),
  byActorType: orNull(parseByActorType),
  byCallId: orNull(parseByCallId),
});

/**
 * The name given here begins the path in each error, as in "gen-depth.totals.runs".
 */
export const parseGenDepth = (raw: unknown): GenDepth => genDepth(raw, 'gen-depth');
