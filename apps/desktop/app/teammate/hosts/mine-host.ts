// Pictures of the person's own files, as the computer's own program draws them.
import { errCode } from '#shared/crypto/err-code.ts';
import type { TeammateAgentBridge } from '#shared/shell/teammate-agent.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../core/log/logger.ts';

const log = createLogger('teammate');

export function mineHost(
  bridge: Partial<Pick<TeammateAgentBridge, 'candidateThumbnail'>>,
): Required<Pick<MineHost, 'thumbnail' | 'picture'>> {
  const draw = async (ref: string, size?: string, atS?: number): Promise<string | null> => {
    // Passes no more arguments than needed. A moment of 0 is finite and kept, with an undefined
    // size before it if need be; undefined and NaN are dropped.
    const args: [string, string?, number?] = Number.isFinite(atS)
      ? [ref, size, atS]
      : size
        ? [ref, size]
        : [ref];
    // The assertion holds because both callers test for the member first.
    return (await bridge.candidateThumbnail!(...args))?.dataUrl ?? null;
  };
  return {
    async thumbnail(ref, { size, atS } = {}) {
      if (!bridge.candidateThumbnail) return null;
      if (!size || size === 'tile') return draw(ref, undefined, atS);
      try {
        // Awaited here, since a rejection that was merely returned would slip past the catch.
        return await draw(ref, size, atS);
      } catch (error) {
        log.warn('[mine] sized picture not read; the row size', { code: errCode(error) });
        // A second failure isn't caught and reaches the caller.
        return draw(ref, undefined, atS);
      }
    },
    async picture(ref, atS) {
      if (!bridge.candidateThumbnail) return null;
      // A failure and a missing picture both end as null, so either leads to the card size, whose
      // own failure is passed on.
      const large = await draw(ref, 'large', atS).catch((error) => {
        log.warn('[mine] large picture not read', { code: errCode(error) });
        return null;
      });
      return large ?? draw(ref, 'card', atS);
    },
  };
}
