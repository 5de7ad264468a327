/**
 * While a page is edited, its hover styles follow the runtime, not the pointer: every `:hover` in its stylesheets
 * becomes an attribute, which the runtime sets on what the person points at. The pointer can so rest on a handle
 * beside an element without the element losing its look.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';
import { onElementsAdded, whenParsed } from './page-watch.ts';

export const HOVER_ACTIVE_ATTR = 'data-lxp-hover';

/** `:hover` as the attribute; `:hover-card` and the like stay. */
export function rewriteHover(selector: string): string {
  return selector.replace(/:hover(?![\w-])/g, `[${HOVER_ACTIVE_ATTR}]`);
}

/** Puts the hover state on an element and everything around it, and takes it off all others. */
export function __pinHoverFor(target: Element | null): void {
  if (!__EDITOR_MODE_DETECT__ || target === pinnedFor) return;
  pinnedFor = target;
  const pinned = new Set<Element>();
  for (let el = target; el && el !== document.body && el !== document.documentElement; el = el.parentElement) {
    pinned.add(el);
  }
  for (const el of __hoverPinnedAncestors) if (!pinned.has(el)) el.removeAttribute(HOVER_ACTIVE_ATTR);
  for (const el of pinned) if (!__hoverPinnedAncestors.has(el)) el.setAttribute(HOVER_ACTIVE_ATTR, '');
  __hoverPinnedAncestors = pinned;
}

/** Must run before the page's own scripts insert rules. */
export function installHoverRules(): void {
  wrapInsertions();
  whenParsed(__rewriteHoverInAllSheets);
  onElementsAdded((el) => {
    if (el.matches(SHEET_HOLDERS) || el.querySelector(SHEET_HOLDERS)) __rewriteHoverInAllSheets();
  });
  // A linked sheet has its rules only once it has loaded.
  document.addEventListener(
    'load',
    (event) => {
      if (event.target instanceof HTMLLinkElement) __rewriteHoverInAllSheets();
    },
    true,
  );
}

export function __rewriteHoverInAllSheets(): void {
  for (const sheet of document.styleSheets) {
    if (__HOVER_REWRITE_DONE.has(sheet)) continue;
    __HOVER_REWRITE_DONE.add(sheet);
    if (isRuntimeSheet(sheet)) continue;
    try {
      __rewriteHoverInRuleList(sheet.cssRules);
    } catch {
      // A sheet from another origin keeps its rules to itself.
    }
  }
}

/** The selector is set in place, so that nested rules and the rule's place stay. */
export function __rewriteHoverInRuleList(rules: CSSRuleList): void {
  for (const rule of rules) {
    try {
      if (rule instanceof CSSStyleRule && rule.selectorText.includes(':hover')) {
        const rewritten = rewriteHover(rule.selectorText);
        if (rewritten !== rule.selectorText) rule.selectorText = rewritten;
      }
      const inner = (rule as Partial<CSSGroupingRule>).cssRules;
      if (inner?.length) __rewriteHoverInRuleList(inner);
    } catch {
      // The rule stays as it was.
    }
  }
}

const SHEET_HOLDERS = 'style, link';

const __HOVER_REWRITE_DONE = new WeakSet<CSSStyleSheet>();
let pinnedFor: Element | null = null;
let __hoverPinnedAncestors = new Set<Element>();

function isRuntimeSheet(sheet: CSSStyleSheet): boolean {
  const owner = sheet.ownerNode;
  return owner instanceof Element && owner.hasAttribute(OVERLAY_ATTR);
}

function wrapInsertions(): void {
  const proto = CSSStyleSheet.prototype;
  const { insertRule, addRule } = proto;
  proto.insertRule = function (rule: string, index?: number) {
    return insertRule.call(this, isRuntimeSheet(this) ? rule : rewriteHover(rule), index);
  };
  proto.addRule = function (selector?: string, style?: string, index?: number) {
    return addRule.call(
      this,
      selector && !isRuntimeSheet(this) ? rewriteHover(selector) : selector,
      style,
      index,
    );
  };
}
