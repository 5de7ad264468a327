// Deals designs onto the sheets of the reel as one deals cards, so that no two sheets show designs of one name at a time.
import type { DesignKit } from '#shared/service/designs.ts';

export const REEL_SLOTS = 3;
export const REEL_PER_SLOT = 4;

/** One list for each sheet. */
export function dealReel(
  faces: readonly DesignKit[],
  slots: number = REEL_SLOTS,
  perSlot: number = REEL_PER_SLOT,
): DesignKit[][] {
  const queue = eachOnce(faces);
  const sheets: DesignKit[][] = Array.from({ length: slots }, () => []);
  for (let pass = 0; pass < perSlot && queue.length > 0; pass++) {
    const names = new Set<string>();
    for (const sheet of sheets) {
      const at = queue.findIndex(({ displayName }) => !names.has(displayName));
      if (at < 0) break;
      const [face] = queue.splice(at, 1);
      names.add(face!.displayName);
      sheet.push(face!);
    }
  }
  return sheets;
}

/** Those that can be shown. */
function eachOnce(faces: readonly DesignKit[]): DesignKit[] {
  const seen = new Set<string>();
  return faces.filter(({ slug, previewUrl }) => {
    if (!slug || !previewUrl || seen.has(slug)) return false;
    seen.add(slug);
    return true;
  });
}
