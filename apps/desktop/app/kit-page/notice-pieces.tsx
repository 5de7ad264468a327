/*
 * Opens every kind of notice, question, menu and dialog from a button that bears its name. Toasts
 * and questions are raised by plain function calls and need a NoticeHost on the page, which
 * KitPage mounts; the menu and the two dialogs are drawn right here from the component's own
 * state. Nothing that is confirmed, typed or chosen has any effect. The browser test finds the
 * buttons by their exact labels, so a label and the test have to change together.
 */
import { FileText, FolderInput, Globe, Star, Trash2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '../core/kit/controls/button.tsx';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  QuietSheet,
  quietInputClass,
} from '../core/kit/dialogs/quiet-dialog.tsx';
import { useDriveMenu } from '../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../core/kit/menus/menu-rows.ts';
import {
  showConfirmOverlay,
  showPromptOverlay,
  showToast,
  type ToastKind,
} from '../core/kit/notices/notices.ts';
import { Unread } from '../core/kit/notices/unread.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * The Record type asks for a text for every ToastKind, so a new kind doesn't compile until it has
 * one. The key is also the label of its button, and Object.entries widens it to a string, which is
 * why it is cast back on the click.
 */
const TOASTS: Record<ToastKind, string> = {
  info: 'Ben is here, too.',
  success: 'Saved.',
  warning: 'Two pictures are large and will take a while.',
  error: "The page couldn't be moved.",
  loading: 'Moving three pages …',
};

/**
 * Between them the rows show a header, a tick, a hint with a submenu, a badge on a disabled row, a
 * separator and a dangerous row. "Publish" is disabled and so has no onSelect; the others that can
 * be chosen do nothing.
 */
const MENU: DriveMenuItem[] = [
  { header: 'Spring fair' },
  { label: 'Open', icon: <FileText size={16} />, onSelect: () => {} },
  { label: 'Star', icon: <Star size={16} />, checked: true, onSelect: () => {} },
  {
    label: 'Move to',
    hint: 'Another folder',
    icon: <FolderInput size={16} />,
    submenu: [{ label: 'Harbour' }],
  },
  { label: 'Publish', icon: <Globe size={16} />, badge: 'New', disabled: true },
  { separator: true },
  { label: 'Delete', icon: <Trash2 size={16} />, danger: true, onSelect: () => {} },
];

/**
 * The buttons for questions drop the answer with void, so yes, no and a typed name all end the
 * same way.
 */
export function NoticePieces(): ReactNode {
  // One value in place of two flags, so the dialog and the sheet can't be open together; null
  // means neither.
  const [open, setOpen] = useState<'dialog' | 'sheet' | null>(null);
  // Both frames take the same props, so one piece of JSX serves them. While open is null this
  // names QuietDialog, but nothing is mounted, because the JSX asks for open first. The two are
  // different components, so going from one to the other mounts the fields afresh and empty.
  const Frame = open === 'sheet' ? QuietSheet : QuietDialog;
  // openAt gets the clicked button as its anchor, and what the menu draws comes back as menu.node,
  // which has to be in the tree for the menu to appear.
  const menu = useDriveMenu();
  // Closing, Cancel and Invite all end here, so Invite sends nothing. The fields keep their text
  // only in the DOM, and it goes when the frame is unmounted.
  const close = (): void => setOpen(null);
  return (
    <>
      <KitRow name="Notices">
        {Object.entries(TOASTS).map(([kind, text]) => (
          <Button key={kind} look="outline" onClick={() => showToast(text, { kind: kind as ToastKind })}>
            {kind}
          </Button>
        ))}
        <Button
          look="outline"
          onClick={() => showToast('Moved to the trash.', { action: { label: 'Undo', onClick: () => {} } })}
        >
          with a way back
        </Button>
      </KitRow>
      <KitRow name="In place of a list that couldn’t be read">
        <Unread failure="Your conversations couldn’t be read." again={() => {}} />
      </KitRow>
      <KitRow name="Questions">
        <Button
          look="outline"
          onClick={() =>
            void showConfirmOverlay('Its addresses keep working.', {
              title: 'Rename the workspace?',
              confirmLabel: 'Rename',
            })
          }
        >
          yes or no
        </Button>
        <Button
          look="outline"
          onClick={() =>
            void showConfirmOverlay('You find it in the trash for 30 days.', {
              title: 'Delete “Spring fair”?',
              confirmLabel: 'Delete',
              danger: true,
              pageIdentifier: { displayName: 'Spring fair' },
            })
          }
        >
          dangerous
        </Button>
        <Button
          look="outline"
          onClick={() =>
            void showPromptOverlay('Name', {
              title: 'Rename the page',
              defaultValue: 'Plan',
              confirmLabel: 'Rename',
            })
          }
        >
          for a text
        </Button>
      </KitRow>
      <KitRow name="Menus">
        <Button
          look="outline"
          onClick={({ currentTarget }) => menu.openAt(MENU, { el: currentTarget }, 'Page')}
        >
          menu
        </Button>
        {menu.node}
      </KitRow>
      <KitRow name="Dialogs">
        <Button look="outline" onClick={() => setOpen('dialog')}>
          dialog
        </Button>
        <Button look="outline" onClick={() => setOpen('sheet')}>
          sheet
        </Button>
      </KitRow>
      {open && (
        <Frame
          title="Invite someone"
          subtitle="They can read and write in this workspace from then on."
          onClose={close}
          footer={
            <>
              <QuietGhost onClick={close}>Cancel</QuietGhost>
              <QuietPrimary onClick={close}>Invite</QuietPrimary>
            </>
          }
        >
          <QuietField label="Name" htmlFor="kit-name">
            <input id="kit-name" className={quietInputClass} />
          </QuietField>
          <QuietField label="Email address" htmlFor="kit-email">
            <input id="kit-email" type="email" className={quietInputClass} />
          </QuietField>
        </Frame>
      )}
    </>
  );
}
