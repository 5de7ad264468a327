// The tools for the page itself: whether it has pages at all, and what they are like.
import { FileCog, FileText, RectangleHorizontal, RectangleVertical } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { PAGE_COLOR_ATTR } from '#shared/documents/document-markup.ts';
import { readDocPageSetup } from '#shared/documents/page-setup.ts';
import type { PageSetupChange } from '#shared/documents/tool-commands.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { DOC_MODES, DOC_PAGE_MARGINS, DOC_PAGE_SIZES } from '#shared/page/format/document-values.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { openMenus } from '../../editor/menus/open-menus.ts';
import { usePageText } from '../../editor/shell-frame/page-text.ts';
import { BarButton } from '../bar/bar-button.tsx';
import { BarMenu, BarMenuItem } from '../bar/bar-menu.tsx';
import { PopoverButton } from '../bar/popover-button.tsx';
import { ColorGrid } from '../format/color-grid.tsx';
import type { DocTool } from './bar-kind.ts';

/**
 * The page colours offered by the grid, written with six digits like the colour that is read back
 * from the page.
 */
const PAPER = [
  '#ffffff',
  '#fbf6ec',
  '#f3f7f1',
  '#f2f7fc',
  '#fdf4f3',
  '#f7f4fc',
  '#f1f3f4',
  '#e8eaed',
  '#20262e',
];

export interface PageToolsProps {
  tool: DocTool;
  readText(): string;
  act(command: CommandName, value?: string): void;
}

/**
 * The current setup is read from the page's text and changes go out as commands, so the buttons
 * follow the text and hold no state of their own. The hooks stand before the early return, because
 * React needs them to run in the same order on every render.
 */
export function PageTool({ tool, readText, act }: PageToolsProps): ReactNode {
  const { t } = useTranslation();
  const doors = useStore(openMenus, (open) => open?.doors);
  const text = usePageText(readText, 0);
  // The text is parsed again only when it changes. Without a setup to read, none of the tools is
  // drawn, not even the page colour.
  const setup = useMemo(() => readDocPageSetup(text), [text]);
  if (!setup) return null;
  // Carries only the field that changes, as JSON, since act takes a string.
  const change = (next: PageSetupChange) => act('docPageSetup', JSON.stringify(next));
  // The current value is plain text and may not be among the values; the cast only lets nameOf
  // label it, and then no item is active.
  const choice = <Value extends string>(
    label: string,
    icon: ReactNode,
    values: readonly Value[],
    now: string,
    nameOf: (value: Value) => string,
    pick: (value: Value) => void,
  ) => (
    <PopoverButton icon={icon} word={nameOf(now as Value)} label={label} testId={`docbar-${tool}`}>
      {(close) => (
        <BarMenu>
          {values.map((value) => (
            <BarMenuItem
              key={value}
              label={nameOf(value)}
              active={value === now}
              onClick={() => {
                close();
                pick(value);
              }}
            />
          ))}
        </BarMenu>
      )}
    </PopoverButton>
  );
  switch (tool) {
    case 'pageMode':
      return choice(
        t('pageSetup.layout'),
        <FileText size={16} />,
        DOC_MODES,
        setup.mode,
        (mode) => t(`pageSetup.${mode}`),
        (mode) => change({ mode }),
      );
    case 'paper':
      return choice(
        t('pageSetup.size'),
        null,
        DOC_PAGE_SIZES,
        setup.size,
        (size) => t(`pageSetup.${size}`),
        (size) => change({ size }),
      );
    case 'margins':
      // The current margin is added to the usual ones, so a margin of 0.8in that is not in the
      // list still appears and is marked; the set keeps a usual margin from appearing twice. The
      // label turns 0.8in into 0.8″.
      return choice(
        t('pageSetup.margin'),
        null,
        [...new Set([...DOC_PAGE_MARGINS, setup.margin])],
        setup.margin,
        (margin) => `${t('pageSetup.margin')}: ${margin.replace('in', '″')}`,
        (margin) => change({ margin }),
      );
    case 'orientation': {
      // Anything but portrait is treated as landscape, so the button has two states. The icon
      // shows how the paper lies now, the label where a click takes it.
      const isUpright = setup.orientation === 'portrait';
      const next = isUpright ? 'landscape' : 'portrait';
      return (
        <BarButton
          icon={isUpright ? <RectangleVertical size={16} /> : <RectangleHorizontal size={16} />}
          label={t('docbar.turnPaper', { to: t(`pageSetup.${next}`) })}
          data-testid="docbar-orientation"
          onClick={() => change({ orientation: next })}
        />
      );
    }
    case 'pageColor': {
      // Only a colour of six hex digits in double quotes is found. Without a match the colour
      // stays undefined: the swatch is drawn white, while the grid is told that no colour is set.
      const [, color] = new RegExp(`${PAGE_COLOR_ATTR}="(#[\\da-f]{6})"`, 'i').exec(text) ?? [];
      return (
        <PopoverButton
          icon={<span className="sbr-color" style={{ background: color ?? '#ffffff' }} />}
          label={t('docbar.pageColor')}
          testId="docbar-pageColor"
        >
          {() => (
            <ColorGrid mode="fill" palette={PAPER} color={color} onPick={(next) => act('docPageColor', next)} />
          )}
        </PopoverButton>
      );
    }
    // The dialog is opened through the menus' doors; while no menus are open in the store, a click
    // does nothing.
    case 'pageSetup':
      return (
        <BarButton
          icon={<FileCog size={16} />}
          label={t('pageSetup.title')}
          data-testid="docbar-pageSetup"
          onClick={() => doors?.openDialog('pageSetup')}
        />
      );
    default:
      return null;
  }
}
