/**
 * The one entry for commands that do not come from typing: the bars, menus and tools of the shell send them by name,
 * and code in the frame runs them the same way. A command changes the page, records one undo step, tells the shell and
 * ends with a fresh report of the formats at the caret. None ever fails outward.
 *
 * Each part of the runtime registers its own commands. What nobody registered is a format for the selected text.
 */
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { formatSelection } from './format-command.ts';
import { formatEach } from './format-each.ts';

export type ToolbarCommand = (action: ToolbarAction) => void;
export type ToolbarCommands = Readonly<Partial<Record<CommandName, ToolbarCommand>>>;

/** Puts commands under their names; the last one under a name holds. */
export function registerToolbarCommands(handlers: ToolbarCommands): void {
  for (const [name, handler] of Object.entries(handlers)) commands.set(name, handler);
}

/** Something that must be out of the way before a command looks at the page. */
export function beforeCommands(step: () => void): void {
  steps.push(step);
}

/** Their names, for bars that show only what the page can do. */
export function registeredCommands(): string[] {
  return [...commands.keys(), ...BROWSER_FORMATS];
}

export function applyToolbarAction(action: ToolbarAction): void {
  try {
    for (const step of steps) step();
    const run = commands.get(action.command) ?? formatSelection;
    if (!formatEach(action, run)) run(action);
  } catch (error) {
    console.warn(
      `[toolbar] "${action.command}" failed:`,
      String((error as Error)?.message ?? error).slice(0, 160),
    );
  }
}

/** Formats for the selected text that nobody registers, and that bars offer. */
const BROWSER_FORMATS = ['justifyLeft', 'justifyCenter', 'justifyRight', 'justifyFull', 'insertHorizontalRule'];

const commands = new Map<string, ToolbarCommand>();
const steps: (() => void)[] = [];
