// Everything that the insert toolbar has no button of its own for.
import { CalendarClock, ChartNoAxesCombined, Film, MousePointerClick } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { useStore } from '../../core/store.ts';
import type { Translate } from '../../core/words/translate.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import { BarMenu, BarMenuItem } from '../bar/bar-menu.tsx';
import { SizeField } from '../format/size-field.tsx';
import { AlignCenterIcon, AlignJustifyIcon, AlignLeftIcon, AlignRightIcon } from '../icons/format-icons.tsx';
import {
  AudioIcon,
  DataIcon,
  GalleryIcon,
  ImageIcon,
  LinkIcon,
  PresentationIcon,
  QrIcon,
} from '../icons/insert-icons.tsx';
import { ToolbarButton, ToolbarGroup } from '../icons/toolbar-button.tsx';

/**
 * Names must match on both sides: ROWS needs a row for each, and the toolbar takes a picked name
 * that has no branch of its own as the panel to open. A new name therefore fails type checking
 * until it has a row and either a branch or a panel.
 */
export type MoreInsert =
  | ('link' | 'image' | 'video' | 'audio' | 'button' | 'qr')
  | ('gallery' | 'booking' | 'liveData' | 'presentation' | 'datasets');

/** In their order. `label` is a text's key, as is `name`, by which it is called where that says more. */
const ROWS: Readonly<Record<MoreInsert, { label: string; name?: string; icon: ReactNode }>> = {
  link: { label: 'menus.link', icon: <LinkIcon /> },
  image: { label: 'menus.picture', icon: <ImageIcon /> },
  video: { label: 'menus.video', icon: <Film size={18} /> },
  audio: { label: 'menus.sound', icon: <AudioIcon /> },
  button: { label: 'menus.button', icon: <MousePointerClick size={18} /> },
  qr: { label: 'insert.label.qr', icon: <QrIcon /> },
  gallery: { label: 'toolbar.pageGallery', name: 'toolbar.insertPageGallery', icon: <GalleryIcon /> },
  booking: { label: 'toolbar.bookings', icon: <CalendarClock size={18} /> },
  liveData: { label: 'toolbar.liveData', icon: <ChartNoAxesCombined size={18} /> },
  presentation: {
    label: 'toolbar.presentation',
    name: 'toolbar.insertPresentation',
    icon: <PresentationIcon />,
  },
  datasets: { label: 'toolbar.datasets', icon: <DataIcon /> },
};

/**
 * Command, icon and label key, in the order on screen. `as const` keeps the commands literal, so
 * they pass as CommandName when sent.
 */
const ALIGNMENTS = [
  ['justifyLeft', AlignLeftIcon, 'menus.alignLeft'],
  ['justifyCenter', AlignCenterIcon, 'menus.alignCenter'],
  ['justifyRight', AlignRightIcon, 'menus.alignRight'],
  ['justifyFull', AlignJustifyIcon, 'menus.alignFull'],
] as const;

export interface MoreMenuProps {
  t: Translate;
  /**
   * Only membership counts. The rows follow the order of ROWS, whatever order the set was filled
   * in.
   */
  offered: ReadonlySet<MoreInsert>;
  /**
   * Greys out the rows above. The size field and the alignment buttons don't look at it.
   */
  canEdit: boolean;
  /** The bar beside it has no tools for the text. */
  hasText: boolean;
  /**
   * The menu doesn't close itself after a pick. Its owner either inserts and closes, or puts
   * another panel in the same popover.
   */
  onPick(name: MoreInsert): void;
  /**
   * Used by the text tools alone. A size goes out with its unit, so 18 becomes "18px", while an
   * alignment has no value.
   */
  sendAction(command: CommandName, value?: string): void;
  /** Below the rest. */
  children: ReactNode;
}

/**
 * Keeps no state of its own: the rows come from `offered`, the text tools from what the page last
 * reported, and each press goes out through `onPick` or `sendAction`.
 */
export function MoreMenu(props: MoreMenuProps): ReactNode {
  const { t, offered, canEdit, hasText, onPick, sendAction, children } = props;
  // Null while nothing is reported, hence the optional chains below. For the size, "17.6px" is
  // read as 17. A missing size parses to NaN, which `||` turns into undefined, so the field gets
  // no number instead of NaN.
  const formatting = useStore(pageState, (page) => page.formatting);
  return (
    <>
      <BarMenu aria-label={t('menus.menu.more')}>
        {(Object.keys(ROWS) as MoreInsert[])
          .filter((name) => offered.has(name))
          .map((name) => (
            <BarMenuItem
              key={name}
              icon={ROWS[name].icon}
              label={t(ROWS[name].label)}
              name={ROWS[name].name && t(ROWS[name].name)}
              testId={name === 'presentation' ? 'toolbar-insert-presentation' : `toolbar-${name}`}
              disabled={!canEdit}
              onClick={() => onPick(name)}
            />
          ))}
      </BarMenu>
      {hasText && (
        <div className="it-text">
          <SizeField
            size={Number.parseInt(formatting?.caret?.fontSize ?? '', 10) || undefined}
            label={t('toolbar.textSize')}
            testId="toolbar-size"
            onApply={(size, command) => sendAction(command, `${size}px`)}
          />
          <ToolbarGroup>
            {ALIGNMENTS.map(([command, Icon, key]) => (
              <ToolbarButton
                key={command}
                icon={<Icon />}
                label={t(key)}
                active={isAligned(formatting, command)}
                onClick={() => sendAction(command)}
              />
            ))}
          </ToolbarGroup>
        </div>
      )}
      <div className="it-last">{children}</div>
    </>
  );
}

/** Text stands at its start unless it was moved from there, which needs no sign. */
function isAligned(formatting: FormattingState | null, command: CommandName): boolean {
  // Left and justified never show as pressed, even when the page reports them as true. With the
  // caret in centred text, `justifyCenter` is true and that button alone lights up. `=== true`
  // also turns a missing report into false.
  return (command === 'justifyCenter' || command === 'justifyRight') && formatting?.[command] === true;
}
