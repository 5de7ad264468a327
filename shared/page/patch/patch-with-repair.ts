// Applies a patch whose quotes may have other white space than the page: tags run together, a line broken elsewhere.
import { applyPatchBlocks, type Span } from './apply-patch.ts';
import type { PatchBlock } from './patch-reply.ts';

export interface PatchWithRepairOptions {
  currentHtml: string;
  blocks: PatchBlock[];
  /** Before the line in the log. */
  tag: string;
  log: { warn(line: string): void };
  /** Spent so far. */
  ms: number;
  maxRepairs: number;
}

export interface RepairedPatch {
  html: string;
  applied: number;
  loose: number;
  repaired: number;
}

/** Null when a block has no place: then the page must be written in another way. */
export async function applyPatchWithRepair(options: PatchWithRepairOptions): Promise<RepairedPatch | null> {
  const { blocks, tag, log, ms, maxRepairs } = options;
  let pending = blocks;
  const done: RepairedPatch = { html: options.currentHtml, applied: 0, loose: 0, repaired: 0 };
  for (;;) {
    const result = applyPatchBlocks(done.html, pending);
    done.applied += result.applied;
    if (result.ok) return { ...done, html: result.html, loose: done.loose + result.loose };

    const [{ index, reason, matches }] = result.failures;
    const failed = pending[index]!;
    const quoted =
      reason === 'not-found' && done.repaired < maxRepairs ? spacedSpans(result.partial, failed.search) : [];
    if (quoted.length !== 1) {
      const place = `${blocks.length - pending.length + index + 1}/${blocks.length}`;
      log.warn(
        `${tag} block ${place} ${reason} (matches=${matches}, applied=${done.applied}, ${ms}ms) — full rewrite`,
      );
      return null;
    }
    const [{ start, end }] = quoted as [Span];
    done.html = result.partial.slice(0, start) + failed.replace + result.partial.slice(end);
    done.applied++;
    done.repaired++;
    pending = pending.slice(index + 1);
  }
}

/** Where the text stands when all runs of white space are taken as equal, and none counts between two tags. */
export function spacedSpans(html: string, search: string): Span[] {
  const words = search.trim().split(/\s+|(?<=>)(?=<)/);
  if (!words[0]) return [];
  const pattern = words.map((word, at) => {
    const literal = word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
    if (at === 0) return literal;
    return `\\s${words[at - 1]!.endsWith('>') && word.startsWith('<') ? '*' : '+'}${literal}`;
  });
  return [...html.matchAll(new RegExp(pattern.join(''), 'g'))].map(({ index, 0: text }) => ({
    start: index,
    end: index + text.length,
  }));
}
