// Makes of a choice of places what the search reads.
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import type { Place, StartPlan } from './place-choice.ts';

const log = createLogger('tm-onboard');

/** How many folders were added, and how many changes couldn't be made: one that fails holds up no other. */
export async function readPlaces(
  mine: MineHost,
  plan: StartPlan,
  kept: readonly Place[],
): Promise<{ added: number; failed: number }> {
  const isKept = ({ path }: Pick<Place, 'path'>) => kept.some((folder) => folder.path === path);
  const all = plan.wide ? ((await mine.suggestions?.({ whole: true }).catch(() => [])) ?? []) : [];
  const wanted = new Map(
    [...plan.read, ...all].filter((place) => !isKept(place)).map(({ path }) => [path, path]),
  );
  const tries = [
    ...wanted.keys().map((path) => ['add', () => mine.add?.(path)] as const),
    ...plan.drop.map((path) => ['remove', () => mine.remove?.(path)] as const),
    ...(plan.photos && mine.photos ? [['photos', () => mine.photos!.allow()] as const] : []),
  ];
  let added = 0;
  let failed = 0;
  for (const [what, act] of tries) {
    try {
      await act();
      if (what === 'add') added += 1;
    } catch (error) {
      failed += 1;
      log.warn('[choose] place not changed', { what, code: errCode(error) });
    }
  }
  log.info('[choose] reading', { added, dropped: plan.drop.length, failed, whole: plan.wide });
  return { added, failed };
}
