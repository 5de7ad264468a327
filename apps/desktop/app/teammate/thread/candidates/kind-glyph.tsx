// The sign for a kind of file.
import {
  Archive,
  AudioLines,
  File,
  FileText,
  Film,
  Image,
  type LucideIcon,
  Presentation,
  Sheet,
} from 'lucide-react';
import type { ReactNode } from 'react';
import type { KindFamily } from '#shared/teammate/words/kind-family.ts';

/**
 * Typed as a full record, so a new family doesn't compile until it has an icon. The pdf, doc and
 * text families share one sign.
 */
const ICONS: Readonly<Record<KindFamily, LucideIcon>> = {
  pdf: FileText,
  doc: FileText,
  text: FileText,
  sheet: Sheet,
  slides: Presentation,
  image: Image,
  archive: Archive,
  video: Film,
  audio: AudioLines,
  file: File,
};

/**
 * Hidden from screen readers, so whoever draws it has to give the kind or name in words where it
 * matters.
 */
export function FamilyGlyph({ family, size }: { family: KindFamily; size: number }): ReactNode {
  const Icon = ICONS[family];
  return <Icon size={size} strokeWidth={1.75} aria-hidden="true" />;
}
