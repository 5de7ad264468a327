// A place of this computer that can be ticked.
import { Briefcase, Download, FileText, Folder, Image, type LucideIcon, Monitor } from 'lucide-react';
import type { ReactNode } from 'react';

const ICONS: Partial<Record<string, LucideIcon>> = {
  workspace: Briefcase,
  documents: FileText,
  desktop: Monitor,
  downloads: Download,
  pictures: Image,
};

export interface PlaceRowProps {
  name: string;
  place?: string | undefined;
  /** Where it lies, or how far it has been read. */
  sub?: ReactNode;
  isOn: boolean;
  /** It has just come. */
  isNew?: boolean;
  disabled?: boolean;
  onToggle(): void;
}

export function PlaceRow({
  name,
  place = 'other',
  sub,
  isOn,
  isNew,
  disabled,
  onToggle,
}: PlaceRowProps): ReactNode {
  const Icon = ICONS[place] ?? Folder;
  return (
    <li>
      <label className="tmo-row" data-new={isNew || undefined}>
        <Icon size={20} aria-hidden="true" />
        <span className="tmo-row-text">
          <bdi>{name}</bdi>
          {sub && <small>{sub}</small>}
        </span>
        {/* A disabled one would lose its colour, and with it what was chosen. */}
        <input
          type="checkbox"
          checked={isOn}
          aria-disabled={disabled}
          onChange={disabled ? undefined : onToggle}
          readOnly={disabled}
        />
      </label>
    </li>
  );
}
