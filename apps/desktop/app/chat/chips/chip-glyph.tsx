// The small pictures on the chips of the chat.
import {
  Clapperboard,
  File,
  FileText,
  Folder,
  Globe,
  Image,
  Inbox,
  Layers,
  List,
  ListChecks,
  type LucideIcon,
  Megaphone,
  Presentation,
  RotateCcw,
  Sparkles,
  Star,
  Table2,
  Upload,
} from 'lucide-react';
import type { ReactNode } from 'react';

/**
 * Keys are the `icon` names that chips carry, not chip ids: the gradebook starter asks for
 * "sheet", and both quiz and exitTicket ask for "quiz".
 */
const GLYPHS: Readonly<Record<string, LucideIcon>> = {
  quiz: ListChecks,
  form: Inbox,
  slides: Presentation,
  upload: Upload,
  letter: FileText,
  picture: Image,
  sheet: Table2,
  site: Globe,
  worksheet: File,
  game: Star,
  cards: Layers,
  news: Megaphone,
  rubric: List,
  video: Clapperboard,
  save: Folder,
  retry: RotateCcw,
};

export function ChipGlyph({ icon }: { icon: string }): ReactNode {
  // A name without an entry still gets a picture: "plan" isn't in the table, so that starter shows
  // Sparkles.
  const Glyph = GLYPHS[icon] ?? Sparkles;
  // Hidden from screen readers, since the words beside it already name the button.
  return <Glyph size={16} aria-hidden="true" />;
}
