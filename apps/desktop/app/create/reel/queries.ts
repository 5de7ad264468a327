// Which designs a person sees while theirs is looked for: those that speak as their request does, and the neighbours of these.
import type { DesignKit } from '#shared/service/designs.ts';
import { isFacet } from '#shared/service/facet-line.ts';

/** What is known of a request. Words that nobody knows count as missing. */
export type ReelReading = Pick<DesignKit, 'register' | 'audience'>;

export interface ReelQuery {
  register?: string;
  audience?: string;
}

/** The best first. */
export function reelQueries(reading: ReelReading): ReelQuery[] {
  const register = isFacet('register', reading.register) ? reading.register : undefined;
  const audience = isFacet('audience', reading.audience) ? reading.audience : undefined;
  if (!register) {
    if (audience && YOUNG.has(audience)) return [{ audience }];
    return audience === 'scholar' ? [SCHOLARLY, ...RESTRAINED.slice(0, 2)] : RESTRAINED;
  }
  const isGrownUp = !audience || audience === 'adult' || audience === 'professional';
  const isRestrained = isGrownUp && TEMPERAMENT[register] === 'restrained';
  const readers = isRestrained ? 'professional' : audience;
  const queries = [queryOf(register, readers)];
  if (isRestrained && audience === 'adult') queries.push(queryOf(register, 'adult'));
  for (const near of NEAR[register] ?? []) queries.push(queryOf(near, readers));
  if (isRestrained) queries.push(...RESTRAINED);
  else if (audience) queries.push({ register });
  return eachOnce(queries);
}

const TEMPERAMENT: Readonly<Record<string, 'restrained' | 'warm' | 'loud'>> = {
  editorial: 'restrained',
  business: 'restrained',
  academic: 'restrained',
  technical: 'restrained',
  elegant: 'restrained',
  friendly: 'warm',
  festive: 'warm',
  bold: 'loud',
  playful: 'loud',
};

const NEAR: Readonly<Record<string, readonly string[]>> = {
  editorial: ['elegant', 'academic'],
  business: ['technical', 'editorial'],
  academic: ['editorial', 'technical'],
  technical: ['business', 'academic'],
  elegant: ['editorial', 'business'],
  friendly: ['playful', 'editorial'],
  festive: ['playful', 'elegant'],
  bold: ['playful', 'elegant'],
  playful: ['friendly', 'bold'],
};

/** What hardly anybody minds, when little is known. */
const RESTRAINED: ReelQuery[] = [
  { register: 'business', audience: 'professional' },
  { register: 'editorial', audience: 'adult' },
  { register: 'elegant', audience: 'adult' },
];

const SCHOLARLY: ReelQuery = { register: 'academic', audience: 'scholar' };
const YOUNG: ReadonlySet<string> = new Set(['child', 'teen']);

function queryOf(register: string, audience: string | undefined): ReelQuery {
  return audience ? { register, audience } : { register };
}

function eachOnce(queries: readonly ReelQuery[]): ReelQuery[] {
  const seen = new Set<string>();
  return queries.filter(({ register, audience }) => {
    const key = `${register} ${audience}`;
    return !seen.has(key) && seen.add(key);
  });
}
