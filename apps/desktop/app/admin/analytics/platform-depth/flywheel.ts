// What the service answers about how far travels what people make.
import {
  type Collection,
  type Flywheel,
  type FlywheelDay,
  type FlywheelStage,
  type FunnelRate,
  isFlywheelKey,
  type Submissions,
} from '#shared/service/admin/analytics/platform-depth.ts';
import {
  asArrOf,
  asNum,
  asNumOrNull,
  asObj,
  asRecord,
  asStr,
  type Check,
  expected,
  orNull,
} from './contract.ts';

/**
 * The cards hide the rates between rungs as soon as this list has an entry, so it must be filled
 * even though those rungs aren't drawn.
 */
export interface CheckedFlywheel extends Flywheel {
  /** Of rungs that the console doesn't know. They are not among the stages. */
  unknownStageKeys: string[];
}

/**
 * The key is left out here because stageOf has to check it first.
 */
const parseStage = asRecord<Omit<FlywheelStage, 'key'>>({
  label: asStr,
  count: asNum,
  distinctUsers: asNumOrNull,
  stepConversionPct: asNumOrNull,
});

const parseFlywheelStages: Check<Pick<CheckedFlywheel, 'stages' | 'unknownStageKeys'>> = (raw, path) => {
  // Made anew for each answer and filled by stageOf while the list is being checked, so it is only
  // complete after that.
  const unknownStageKeys: string[] = [];
  const stageOf: Check<FlywheelStage | null> = (one, where) => {
    // Only the key is asked of an unknown rung. Its other fields aren't looked at, so a new rung
    // with another shape doesn't refuse the whole answer.
    const key = asStr(asObj(one, where).key, `${where}.key`);
    if (isFlywheelKey(key)) return { key, ...parseStage(one, where) };
    unknownStageKeys.push(key);
    return null;
  };
  // Unknown rungs are taken out only afterwards, so an error names a rung by its index in the
  // answer as it came. If the list itself is null, it stays null.
  const stages = orNull(asArrOf(stageOf))(raw, path);
  return { stages: stages?.filter((stage) => stage !== null) ?? null, unknownStageKeys };
};

const parseSubmissions = asRecord<Submissions>({
  real: asNum,
  test: asNum,
  realPages: asNum,
  testPages: asNum,
  realWorkspaces: asNum,
  realWithSubmitter: asNum,
});

const parseFlywheelDay = asRecord<FlywheelDay>({
  date: asStr,
  generated: asNum,
  generatedUsers: asNum,
  published: asNum,
  publishedUsers: asNum,
  submissionsReal: asNum,
  submissionsTest: asNum,
  responsesViewed: asNum,
  responsesViewedUsers: asNum,
  aggregateReads: asNum,
  aggregateReadUsers: asNum,
});

const parseRate = asRecord<Omit<FunnelRate, 'note'>>({
  from: asStr,
  to: asStr,
  unit: asStr,
  numerator: asNum,
  denominator: asNum,
  pct: asNumOrNull,
});

const parseFunnelRate: Check<FunnelRate> = (raw, path) => {
  const rate = parseRate(raw, path);
  // parseRate leaves out what it doesn't list, so the note is read from the raw rate again.
  // Missing and null both give a rate without the field.
  const { note = null } = asObj(raw, path);
  return note === null ? rate : { ...rate, note: asStr(note, `${path}.note`) };
};

const asLifetime: Check<true> = (raw, path) => {
  if (raw !== true) throw expected(path, 'true (the ratio is lifetime, not windowed)');
  return raw;
};

const parseCollection = asRecord<Collection>({
  lifetime: asLifetime,
  publishedPages: asNum,
  pagesWithAtLeastOneRealSubmission: asNum,
  pct: asNumOrNull,
});

/**
 * Has no stages on purpose: asRecord would drop the keys that have to be set aside.
 */
const parseRest = asRecord<Omit<Flywheel, 'stages'>>({
  windowDays: asNum,
  since: asStr,
  degraded: asArrOf(asStr),
  submissions: orNull(parseSubmissions),
  series: orNull(asArrOf(parseFlywheelDay)),
  rates: orNull(asArrOf(parseFunnelRate)),
  collection: orNull(parseCollection),
});

const ROOT = 'flywheel-funnel';

/**
 * The stages are checked before the rest, so of two wrong fields the one in the stages is named.
 */
export function parseFlywheel(raw: unknown): CheckedFlywheel {
  const stages = parseFlywheelStages(asObj(raw, ROOT).stages, `${ROOT}.stages`);
  return { ...stages, ...parseRest(raw, ROOT) };
}
