// A file's picture beside its name.
import { FileText, Image } from 'lucide-react';
import type { ReactNode } from 'react';

export function FileArt({ kind, thumb }: { kind: string; thumb?: string | undefined }): ReactNode {
  const Icon = kind === 'photo' ? Image : FileText;
  return (
    <span className="ru-art" aria-hidden="true">
      {thumb ? <img src={thumb} alt="" /> : <Icon size={18} />}
    </span>
  );
}
