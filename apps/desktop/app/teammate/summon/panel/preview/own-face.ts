// What one of the person's own files looks like, large enough to know it by: the picture, the first page, or the first lines.
import { useEffect, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { previewKind } from '../../../transfer/previews/preview-kind.ts';
import { textHead } from '../../../transfer/previews/text-head.ts';

export interface OwnFace {
  /** Of a picture. */
  url?: string;
  lines?: string[];
}

/** Whoever goes through the list by key sees the names first. */
const SETTLE_MS = 120;
const PAGE_BOX = 420;
const HEAD = { maxLines: 24, maxLine: 160, maxChars: 4096 };
const log = createLogger('summon');

/** Undefined while it is on its way. A file that can't be drawn has neither picture nor lines. */
export function useOwnFace(mine: MineHost | undefined, row: FindRow | undefined): OwnFace | undefined {
  const [face, setFace] = useState<{ ref: string; face: OwnFace }>();
  const { ref, modifiedAt, kind = '' } = row ?? {};
  const atS = row?.look?.moment?.atS;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a changed file looks different.
  useEffect(() => {
    if (!mine || ref === undefined) return;
    let isCurrent = true;
    let drawn: OwnFace = {};
    const timer = setTimeout(async () => {
      try {
        drawn = await draw(mine, { ref, kind, atS });
      } catch (error) {
        log.warn('[summon] not drawn', { err: errCode(error) });
      }
      if (isCurrent) setFace({ ref, face: drawn });
      else release(drawn);
    }, SETTLE_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      release(drawn);
    };
  }, [mine, ref, kind, atS, modifiedAt]);
  return face?.ref === ref ? face?.face : undefined;
}

/** The computer's own program draws pictures and films; the rest is drawn here. */
const DRAWN_THERE: ReadonlySet<string> = new Set(['image', 'video']);

async function draw(
  mine: MineHost,
  { ref, kind, atS }: { ref: string; kind: string; atS: number | undefined },
): Promise<OwnFace> {
  const picture = DRAWN_THERE.has(kind) ? await mine.picture?.(ref, atS) : null;
  if (picture) return { url: picture };
  const found = await mine.candidateFile?.(ref);
  if (!found) return {};
  const { file, name, type } = found;
  // Its source says little: what was found in it says more.
  if (isHtmlName(name)) return {};
  switch (previewKind(type, name, file.size)) {
    case 'image':
      return { url: URL.createObjectURL(file) };
    case 'pdf': {
      const { pdfFirstPage } = await import('../../../pdf/first-page.ts');
      return { url: (await pdfFirstPage(await file.arrayBuffer(), PAGE_BOX)).url };
    }
    case 'text':
      return { lines: textHead(new Uint8Array(await file.slice(0, 8192).arrayBuffer()), HEAD)?.lines };
    case 'doc': {
      const { docxHead } = await import('../../../thread/previews/docx-text.ts');
      return { lines: docxHead(new Uint8Array(await file.arrayBuffer()), HEAD)?.lines };
    }
    default:
      return {};
  }
}

function release({ url }: OwnFace): void {
  if (url?.startsWith('blob:')) URL.revokeObjectURL(url);
}
