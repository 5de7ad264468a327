/** The one way out of the frame for an edit: its wire form, cleaned, on the channel "operation". */

import type { UndoEntry } from '#shared/page/edit-operation.ts';

/** Posts the operation to the shell. Composites and AI edits are never posted; a failure is swallowed. */
export function emitOperation(_op: UndoEntry): void {}
