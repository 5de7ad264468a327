// How a choice in a menu makes its result: by Vyr, from a template, from a file, or empty.
import { File, Folder, LayoutTemplate, MessageSquareText, Sparkles, Upload } from 'lucide-react';
import type { ReactNode } from 'react';
import { AiMark } from '../kit/marks/ai-mark.tsx';

const GLYPHS = {
  auto: Sparkles,
  ai: MessageSquareText,
  template: LayoutTemplate,
  folder: Folder,
  upload: Upload,
} as const;

export function ChoiceGlyph({ how, size = 18 }: { how: string; size?: number }): ReactNode {
  if (how === 'vyr') return <AiMark size={size} tone="brand" />;
  const Glyph = Object.hasOwn(GLYPHS, how) ? GLYPHS[how as keyof typeof GLYPHS] : File;
  return <Glyph size={size} strokeWidth={how === 'ai' ? 1.9 : 1.75} focusable="false" aria-hidden="true" />;
}
