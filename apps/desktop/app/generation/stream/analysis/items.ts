// What there is to read before the pages of a folder are changed: its pages, and the pictures that matter.

import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ask } from '../../../core/service/ask.ts';

export interface AnalyzeItem {
  /** A drive path. */
  path: string;
  /**
   * The leaf name with its ending; the patterns below are tested against it.
   */
  name: string;
  kind: 'page' | 'image';
}

const MOST_PICTURES = 8;
const PICTURE = /\.(?:png|jpe?g|webp|gif|avif|svg)$/i;
const BACKDROP = /^bg-|texture|pattern/i;
const MAIN_PAGE = /^index\.html?$/i;

const log = createLogger('gen-analyze');

export async function readAnalyzeItems(folderPath: string, onePage?: string | null): Promise<AnalyzeItem[]> {
  // A single page needs no listing, and no pictures are added to it.
  if (onePage) return [{ path: onePage, name: leafOf(onePage) || onePage, kind: 'page' }];
  // Slashes at the end are dropped, or the paths joined below would have two in a row.
  const folder = folderPath.replace(/\/+$/, '');
  // Both listings run at the same time. A folder without media doesn't spoil the result, because
  // listed turns a failure into an empty list.
  const [own, media] = await Promise.all([listed(folder), listed(`${folder}/media`)]);
  return analyzeItems(folder, own, media);
}

export function analyzeItems(
  folder: string,
  own: readonly TreeNode[],
  media: readonly TreeNode[],
): AnalyzeItem[] {
  // A node without a path of its own gets one from its parent folder and name.
  const files = (nodes: readonly TreeNode[], parent: string, kind: AnalyzeItem['kind']) =>
    nodes
      .filter(({ type }) => type === 'file')
      .map(({ name, path }): AnalyzeItem => ({ path: path || `${parent}/${name}`, name, kind }));
  // Names that begin with a dot are left out. The index page comes first, the others follow by
  // name; the sort works on a filtered copy, so the caller's list keeps its order.
  const pages = files(own, folder, 'page')
    .filter(({ name }) => isHtmlName(name) && !name.startsWith('.'))
    .sort(
      (a, b) => Number(MAIN_PAGE.test(b.name)) - Number(MAIN_PAGE.test(a.name)) || a.name.localeCompare(b.name),
    );
  // Pictures beside the pages stand before those in media, so they are the first to get one of the
  // eight places.
  const pictures = [...files(own, folder, 'image'), ...files(media, `${folder}/media`, 'image')].filter(
    ({ name }) => PICTURE.test(name) && !BACKDROP.test(name),
  );
  return [...pages, ...pictures.slice(0, MOST_PICTURES)];
}

/** How long it usually takes, in milliseconds; null when nobody knows. */
export async function readPlanEstimate(): Promise<number | null> {
  try {
    const answer = await ask('GET /ai/gen/stage-estimate', {}, { query: { stage: 'plan-edit' } });
    // An answer without a number counts as unknown, just like a failed call.
    return typeof answer?.avgMs === 'number' ? answer.avgMs : null;
  } catch (error) {
    log.warn('[gen-analyze] estimate failed', String(error).slice(0, 120));
    return null;
  }
}

async function listed(folder: string): Promise<TreeNode[]> {
  try {
    const answer = await ask('GET /dirs/*', { rest: folder });
    return answer?.tree ?? [];
  } catch (error) {
    log.warn('[gen-analyze] folder listing failed', String(error).slice(0, 120));
    return [];
  }
}
