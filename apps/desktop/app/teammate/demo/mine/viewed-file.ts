// The file of the person's own that the demo shows just now. Elsewhere, the computer opens it.
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createStore } from '../../../core/store.ts';

export const viewedFile = createStore<ReceivedFile | null>(null);
