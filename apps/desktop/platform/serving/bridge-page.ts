// Writes the bridge script into a page that is served to a window, ahead of everything else in it. The script's end of
// the line stands in a scope of its own, where the page's scripts can't reach it.
import { WINDOW_CLOSING_EVENT, WINDOW_LEAVING_EVENT } from '#shared/shell/window-closing.ts';
import type { BridgeScript } from '../host.ts';
import { openLine } from '../messages/line-client.ts';
import { LINE_PATH } from '../messages/line-protocol.ts';

/**
 * Comments and white space may stand before the doctype, which must stay the first thing of all. A comment ends at its first
 * end: with a choice, the search would take twice as long for each comment more.
 */
const UP_TO_DOCTYPE = /^(?:\s|<!--(?:(?!-->).)*-->)*<!doctype[^>]*>/is;

/** `nonce` lets the script run in a page whose policy names it. */
export function withBridge(html: string, bridge: BridgeScript, ticket: string, nonce: string): string {
  const at = UP_TO_DOCTYPE.exec(html)?.[0].length ?? 0;
  const events = { leaving: WINDOW_LEAVING_EVENT, closing: WINDOW_CLOSING_EVENT };
  const given = [LINE_PATH, ticket, bridge.facts ?? {}, events].map((one) => JSON.stringify(one));
  const line = `(${openLine})(${given.join(', ')})`;
  const script = `{\ndocument.currentScript.remove();\nconst lxLine = ${line};\n${bridge.script}\n}`;
  return `${html.slice(0, at)}<script nonce="${nonce}">${insideScript(script)}</script>${html.slice(at)}`;
}

/** In scripts these texts stand in strings and patterns only, where a backslash changes nothing. */
function insideScript(code: string): string {
  return code.replace(/<(?=\/script|!--)/gi, '\\x3C');
}
