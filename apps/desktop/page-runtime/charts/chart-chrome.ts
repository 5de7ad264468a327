/** What stands over the selected chart of a sheet: its border with eight handles, and the button with its menu. */
import { viewUiZoom } from '../core/input/view-zoom.ts';
import { h, tkIcon, tkRoot } from '../core/tool-kit/tool-elements.ts';
import type { ToolIcon } from '../core/tool-kit/tool-icons.ts';
import { tr } from '../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss, toolSize } from '../core/tool-kit/tool-styles.ts';
import { BAR_PX } from '../sheets/entry/formula-bar.ts';
import { HANDLES } from './chart-drags.ts';

export const CHROME_KIND = 'sheet-chart-chrome';
export const MENU_KIND = 'sheet-chart-menu';

/**
 * The owner calls place again whenever the chart moves, scrolls or changes its size, since nothing
 * here watches the figure.
 */
export interface ChartChrome {
  /** Puts it over the chart; without one, it is gone, and so is its menu. */
  place(figure: HTMLElement | null): void;
  toggleMenu(): void;
  closeMenu(): void;
}

/**
 * Border and menu are kept in this closure, at most one of each. The border is built at the first
 * place with a figure and used again until place(null) removes it; the menu is built anew each
 * time it opens.
 */
export function createChartChrome(actions: { edit(): void; delete(): void }): ChartChrome {
  let chrome: HTMLElement | null = null;
  let menu: HTMLElement | null = null;

  const closeMenu = () => {
    menu?.remove();
    menu = null;
  };
  const openMenu = () => {
    // The menu hangs on the button of the border, so nothing opens before place has been given a
    // chart.
    const button = chrome?.querySelector('[data-chart-more]');
    if (!button) return;
    menu = tkRoot('lxk-pop lxk-chart-menu', MENU_KIND);
    menu.setAttribute('role', 'menu');
    menu.setAttribute('data-sheet-chart-menu', '');
    menu.append(...(['edit', 'delete'] as const).map(menuItem));
    document.body.append(menu);
    const { right, bottom } = button.getBoundingClientRect();
    // Measured only after the menu is in the body, since it has no size before. Its right edge
    // lines up with the button's: a button ending at 300 and a menu 160 wide give a left of 140.
    // Near the left edge it stops at 8.
    const left = Math.max(8, right - toolSize(menu).width);
    tkCss(menu, { left: `${Math.round(left)}px`, top: `${Math.round(bottom + 4)}px` });
  };
  const menuItem = (key: keyof typeof ICONS) => {
    const item = h('button', 'lxk-btn lxk-chart-item');
    item.type = 'button';
    item.setAttribute('role', 'menuitem');
    item.setAttribute('data-chart-menu-item', key);
    item.append(tkIcon(ICONS[key]), tr(`toolDialogs.sheetChart.${key}`));
    item.addEventListener('click', (event) => {
      // The click ends here, so handlers further up don't take it for a click on the page.
      event.preventDefault();
      event.stopPropagation();
      // Closed before the action runs, which may delete the very chart the menu belongs to.
      closeMenu();
      actions[key]();
    });
    return item;
  };

  return {
    place(figure) {
      if (!figure) {
        closeMenu();
        chrome?.remove();
        chrome = null;
        return;
      }
      // A border that was taken out of the page along with other content is built again instead of
      // being positioned unseen.
      if (!chrome?.isConnected) {
        chrome = build();
        document.body.append(chrome);
      }
      const { left, top, right, bottom } = figure.getBoundingClientRect();
      const { clientWidth, clientHeight } = document.documentElement;
      // The border is fixed and gets no width or height: the distances to all four edges of the
      // view stretch it. In a view 1000 wide, a chart from 200 to 500 gives left 200 and right
      // 500.
      const sides = { left, top, right: clientWidth - right, bottom: clientHeight - bottom };
      for (const [side, length] of Object.entries(sides)) tkCss(chrome, { [side]: `${Math.round(length)}px` });
      // What is scrolled under the formula bar is not shown above it.
      const hidden = Math.max(-REACH_PX, (BAR_PX - top) / viewUiZoom());
      tkCss(chrome, { clipPath: `inset(${hidden}px ${-REACH_PX}px ${-REACH_PX}px)` });
    },
    toggleMenu() {
      // A menu that something else removed from the page counts as closed, so one click is enough
      // to open it again.
      if (menu?.isConnected) closeMenu();
      else openMenu();
    },
    closeMenu,
  };
}

/** So far the handles reach beyond the border. */
const REACH_PX = 6;
/**
 * The keys do more than pick an icon: they name the method in actions and the end of the text key,
 * so a new entry needs both.
 */
const ICONS = {
  edit: 'pencil',
  delete: { svg: '<path d="M4 7h16M10 11v6M14 11v6M6 7l1 12a2 2 0 0 0 2 2h6a2 2 0 0 0 2-2l1-12M9 7V4h6v3"/>' },
} satisfies Record<string, ToolIcon>;

function build(): HTMLElement {
  defineToolCss('sheet-chart', LOOK);
  const chrome = tkRoot('lxk-chart-chrome', CHROME_KIND);
  // The name is all that sets a handle's place: LOOK matches its letters, so "nw" gets top 0 from
  // the n and left 0 from the w.
  for (const name of HANDLES) {
    const handle = h('span', 'lxk-chart-handle');
    handle.setAttribute('data-chart-handle', name);
    chrome.append(handle);
  }
  const more = h('button', 'lxk-chart-more', '⋮');
  more.type = 'button';
  // openMenu finds the button by this attribute to place the menu under it.
  more.setAttribute('data-chart-more', '');
  more.setAttribute('aria-haspopup', 'menu');
  more.setAttribute('aria-label', tr('toolDialogs.sheetChart.options'));
  chrome.append(more);
  return chrome;
}

/**
 * The border lets the pointer through to the chart below, and only the handles and the button take
 * it back. Without touch-action none, a finger on a handle would scroll the page instead of
 * pulling. The menu lies above the border by its z-index.
 */
const LOOK = `
.lxk-chart-chrome { position: fixed; z-index: 2147482000; border: 2px solid #1a73e8; pointer-events: none; }
.lxk-chart-handle {
  position: absolute;
  display: block;
  width: 9px;
  height: 9px;
  margin: -5.5px;
  border: 1.5px solid #1a73e8;
  background: #fff;
  pointer-events: auto;
  touch-action: none;
}
.lxk-chart-handle[data-chart-handle*="n"] { top: 0; }
.lxk-chart-handle[data-chart-handle*="s"] { top: 100%; }
.lxk-chart-handle:is([data-chart-handle="e"], [data-chart-handle="w"]) { top: 50%; cursor: ew-resize; }
.lxk-chart-handle[data-chart-handle*="w"] { left: 0; }
.lxk-chart-handle[data-chart-handle*="e"] { left: 100%; }
.lxk-chart-handle:is([data-chart-handle="n"], [data-chart-handle="s"]) { left: 50%; cursor: ns-resize; }
.lxk-chart-handle:is([data-chart-handle="nw"], [data-chart-handle="se"]) { cursor: nwse-resize; }
.lxk-chart-handle:is([data-chart-handle="ne"], [data-chart-handle="sw"]) { cursor: nesw-resize; }
.lxk-chart-more {
  position: absolute;
  top: 6px;
  right: 6px;
  width: 28px;
  height: 28px;
  margin: 0;
  padding: 0;
  border: 0;
  border-radius: 50%;
  background: #ffffffe6;
  color: #3c4756;
  font-size: 18px;
  line-height: 28px;
  text-align: center;
  pointer-events: auto;
  cursor: pointer;
}
.lxk-chart-more:hover { background: #eef1f4; }
.lxk-chart-menu { z-index: 2147483000; min-width: 160px; }
.lxk-chart-item { display: flex; justify-content: flex-start; width: 100%; }
.lxk-chart-item[data-chart-menu-item="delete"] { color: #b3261e; }
`;
