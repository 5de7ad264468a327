// The line icons of the folder tree, and its small buttons.
import { ChevronRight, File, FileText, Folder } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import './tree-icons.css';

interface IconProps {
  size?: number;
  className?: string;
}

/**
 * The same drawing serves both states, and `data-expanded` hands the state to the styles. It is
 * hidden from screen readers, so the row itself has to tell them whether it is open.
 */
export function ChevronIcon({ expanded }: { expanded: boolean }): ReactNode {
  return <ChevronRight className="ti ti-chevron" size={14} data-expanded={expanded} aria-hidden="true" />;
}

export function LcFolderIcon({ size = 17, className = '' }: IconProps): ReactNode {
  return <Folder className={`ti ${className}`} size={size} strokeWidth={1.9} aria-hidden="true" />;
}

export function LcPageIcon({ size = 16, className = '' }: IconProps): ReactNode {
  return <FileText className={`ti ${className}`} size={size} strokeWidth={1.9} aria-hidden="true" />;
}

/** `overlay` says what the person may do with the file. */
export function FileIcon({
  className = '',
  overlay,
}: {
  className?: string;
  overlay?: 'view' | 'edit';
}): ReactNode {
  const { t } = useTranslation();
  // Without an overlay the icon is mere decoration and is hidden from screen readers. With one it
  // says something that stands nowhere else in it, so it becomes an image with a label.
  if (!overlay) return <File className={`ti ${className}`} size={14} aria-hidden="true" />;
  const label = t(overlay === 'view' ? 'folderTree.overlayViewOnly' : 'folderTree.overlayEditable');
  // The children are drawn in the icon's own grid of 24 units, not in pixels. The badge, 8 units
  // wide, comes out at about 4.7 pixels at size 14, and shrinks or grows with the icon.
  return (
    <File className={`ti ${className}`} size={14} role="img" aria-label={label}>
      <circle cx={17.5} cy={16.5} r={4} stroke="none" fill={overlay === 'view' ? '#14B8A6' : '#10B981'} />
      {overlay === 'view' ? (
        <g stroke="#fff" strokeWidth={0.7}>
          <ellipse cx={17.5} cy={16.5} rx={2.6} ry={1.6} />
          <circle cx={17.5} cy={16.5} r={0.4} fill="#fff" />
        </g>
      ) : (
        <path d="m15.7 18.3.3-1.3 2.4-2.4 1 1-2.4 2.4z" stroke="none" fill="#fff" />
      )}
    </File>
  );
}

interface TreeIconButtonProps {
  label: string;
  onClick(event: MouseEvent<HTMLButtonElement>): void;
  disabled?: boolean;
  /** The name by which a guide points at it. */
  dataGuide?: string;
  children: ReactNode;
}

/**
 * The label serves as title, as accessible name and as visible tip. The tip is hidden from screen
 * readers, which have the name already.
 */
export function TreeIconButton({
  label,
  onClick,
  disabled,
  dataGuide,
  children,
}: TreeIconButtonProps): ReactNode {
  // The explicit type keeps a click from submitting a form around the button.
  return (
    <button
      type="button"
      className="ti-button"
      title={label}
      aria-label={label}
      data-guide={dataGuide}
      disabled={disabled}
      onClick={onClick}
    >
      {children}
      <span className="ti-tip" aria-hidden="true">
        {label}
      </span>
    </button>
  );
}
