// How a material is shown: a sign for its kind, and a word for how far the service is with it.
import type { GroundingMaterial, MaterialStatus } from '#shared/service/materials.ts';
import { isDataFile } from './grounding-fit.ts';

/**
 * The first match wins, so data files are asked about before the type: "photo.csv" sent as
 * image/png still gets ▦. A name's ending helps where the type is vague, as for "clip.mov" sent as
 * application/octet-stream. What matches nothing is shown as text.
 */
export function fileGlyph(material: Pick<GroundingMaterial, 'originalFileName' | 'mimeType'>): string {
  const name = material.originalFileName.toLowerCase();
  const type = material.mimeType.toLowerCase();
  if (isDataFile(material)) return '▦';
  if (type.startsWith('image/') || /\.(png|jpe?g|gif|webp)$/.test(name)) return '▣';
  if (type.startsWith('video/') || /\.(mp4|webm|mov)$/.test(name)) return '▶';
  if (/\.html?$/.test(name) || type.includes('html')) return '◇';
  if (name.endsWith('.md') || type.includes('markdown')) return 'M';
  return '¶';
}

export interface StatusPill {
  label: string;
  tint: 'ready' | 'error' | 'neutral';
}

/**
 * Blocked and failed share a tint, so only the word tells them apart. A status without a case of
 * its own reads as uploading.
 */
export function statusPill(status: MaterialStatus, t: (key: string) => string): StatusPill {
  switch (status) {
    case 'READY':
      return { label: t('materials.status.ready'), tint: 'ready' };
    case 'BLOCKED':
      return { label: t('materials.status.blocked'), tint: 'error' };
    case 'FAILED':
      return { label: t('materials.status.failed'), tint: 'error' };
    case 'SCANNING':
      return { label: t('materials.status.scanning'), tint: 'neutral' };
    case 'EXTRACTING':
      return { label: t('materials.status.extracting'), tint: 'neutral' };
    default:
      return { label: t('materials.status.uploading'), tint: 'neutral' };
  }
}
