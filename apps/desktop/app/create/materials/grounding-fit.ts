// How many of the chosen materials one request can take in.
import type { GroundingMaterial } from '#shared/service/materials.ts';

export const GROUNDING_TOKEN_CAP = 60_000;

/** Tables are asked about, and never read whole. */
export function isDataFile({ originalFileName }: Pick<GroundingMaterial, 'originalFileName'>): boolean {
  return /\.(csv|tsv|xlsx|json|parquet)$/i.test(originalFileName);
}

/** The newest come first; the one that no longer fits whole is cut short. */
export function estimateGroundingFit(
  chosenIds: readonly string[],
  materials: readonly GroundingMaterial[],
): { used: number; total: number } {
  const chosen = materials.filter(({ id, status }) => status === 'READY' && chosenIds.includes(id));
  const texts = chosen
    .filter((one) => !isDataFile(one))
    .sort((one, other) => compare(other.createdAt, one.createdAt));
  let used = chosen.length - texts.length;
  let tokens = 0;
  for (const { extractedTokens } of texts) {
    const own = typeof extractedTokens === 'number' ? extractedTokens : 0;
    if (tokens + own > GROUNDING_TOKEN_CAP) {
      if (tokens < GROUNDING_TOKEN_CAP) used++;
      break;
    }
    tokens += own;
    used++;
  }
  return { used, total: chosen.length };
}

function compare(one = '', other = ''): number {
  return one < other ? -1 : Number(one > other);
}
