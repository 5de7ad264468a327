// The small picture that stands for a kind of file.
import {
  Archive as IconArchive,
  FileText as IconDoc,
  Clapperboard as IconExplainer,
  Image as IconImage,
  File as IconPage,
  Presentation as IconPresent,
  Table2 as IconSheet,
  type LucideIcon,
} from 'lucide-react';
import type { ReactNode } from 'react';
import type { FileKind } from '#shared/files/file-kind.ts';
import './kind-glyph.css';

const ICONS: Partial<Record<FileKind, LucideIcon>> = {
  doc: IconDoc,
  sheet: IconSheet,
  'sheet-data': IconSheet,
  slides: IconPresent,
  image: IconImage,
  video: IconExplainer,
  archive: IconArchive,
};

const DRAWN: Partial<Record<FileKind, string>> = {
  pdf: 'M6 3h8l5 5v13H6zM14 3v5h5M9 17.5v-5h1.2a1.4 1.4 0 0 1 0 2.8H9M13.5 12.5v5h.8a2.5 2.5 0 0 0 0-5z',
  audio: 'M4 10v4M8 6.5v11M12 3.5v17M16 8v8M20 10.5v3',
  text: 'M8.5 6.5 3 12l5.5 5.5M15.5 6.5 21 12l-5.5 5.5',
};

export function KindGlyph({ kind }: { kind: FileKind }): ReactNode {
  const drawn = DRAWN[kind];
  if (drawn) {
    return (
      <svg className="fv-glyph" viewBox="0 0 24 24" width="18" height="18" aria-hidden="true">
        <path d={drawn} />
      </svg>
    );
  }
  const Icon = ICONS[kind] ?? IconPage;
  return <Icon className="fv-glyph" size={18} aria-hidden="true" />;
}
