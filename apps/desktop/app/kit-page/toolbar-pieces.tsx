/*
 * Lays out the parts of the editor's toolbars side by side: the icons, the buttons in their
 * states, the save signs and a menu. Nothing here edits a document; the handlers that are passed
 * do nothing. The icon row is filled from the exports of three icon modules, while the other rows
 * are written out by hand. The styles of the bars are requested before the markup is returned.
 */
import { Undo2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../core/words/provider.tsx';
import { BarButton, BarChevron } from '../toolbars/bar/bar-button.tsx';
import { BarMenu, BarMenuItem, BarMenuNote } from '../toolbars/bar/bar-menu.tsx';
import { ensureEditorBarStyles } from '../toolbars/bar/bar-styles.ts';
import { AlertIcon, CloudCheckIcon, CloudOffIcon } from '../toolbars/bar/save-glyphs.tsx';
import { ShareButton } from '../toolbars/bar/share-button.tsx';
import { SizeField } from '../toolbars/format/size-field.tsx';
import * as documents from '../toolbars/icons/document-icons.tsx';
import * as formats from '../toolbars/icons/format-icons.tsx';
import * as inserts from '../toolbars/icons/insert-icons.tsx';
import { ToolbarButton, ToolbarGroup } from '../toolbars/icons/toolbar-button.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * Takes whatever the three modules export, so a new icon appears by itself. Each export is drawn
 * as a component, so a helper or constant exported there would break the row. If two modules
 * export the same name, the later spread wins and one icon is missing.
 */
const ICONS = Object.entries({ ...documents, ...inserts, ...formats });
/**
 * One function for each handler the pieces require, so it also keeps its identity between renders.
 */
const nothing = () => {};

export function ToolbarPieces(): ReactNode {
  const { t } = useTranslation();
  // Runs on every render, so it has to bear repeated calls. Without it the bar pieces would depend
  // on some other part of the program having loaded their styles.
  ensureEditorBarStyles();
  // Most labels are fixed English words and stay the same in another language. The undo button
  // takes its label from `t`.
  return (
    <>
      <KitRow name="The toolbar's icons">
        {ICONS.map(([name, Icon]) => (
          <span key={name} title={name}>
            <Icon />
          </span>
        ))}
      </KitRow>
      <KitRow name="Buttons of the toolbar">
        <ToolbarGroup label="Insert" inline>
          <ToolbarButton icon={<inserts.ImageIcon />} label="Picture" />
          <ToolbarButton icon={<inserts.AudioIcon />} label="Sound" />
        </ToolbarGroup>
        <ToolbarButton icon={<formats.BulletListIcon />} label="On" active />
        <ToolbarButton icon={<formats.BulletListIcon />} label="Off" disabled />
        <ToolbarButton icon={<inserts.CommentIcon />} label="Three of them" badge={3} />
        <ToolbarButton icon={<inserts.ImageIcon />} label="Picture" showLabel />
      </KitRow>
      <KitRow name="Buttons of the bars">
        <BarButton icon={<Undo2 size={17} />} label={t('menus.undo')} />
        <BarButton icon={<inserts.ImageIcon />} label="Picture" word="Picture" trailing={<BarChevron />} />
        <BarButton icon={<formats.BulletListIcon />} label="On" aria-pressed />
        <SizeField size={16} label="Size" onApply={nothing} />
        <CloudCheckIcon />
        <CloudCheckIcon phase="saving" />
        <CloudOffIcon />
        <AlertIcon />
        <ShareButton
          word="Share"
          label="Share"
          onClick={nothing}
          caret={{ onToggle: nothing, label: 'More', open: false }}
        />
      </KitRow>
      <KitRow name="A menu">
        <BarMenu>
          <BarMenuItem icon={<inserts.ImageIcon />} label="Picture" hint="Ctrl+P" />
          <BarMenuItem icon={<inserts.LinkIcon />} label="Link" active />
          <BarMenuItem icon={<inserts.BugIcon />} label="Delete" danger />
        </BarMenu>
        <BarMenuNote label="This needs a connection." />
      </KitRow>
    </>
  );
}
