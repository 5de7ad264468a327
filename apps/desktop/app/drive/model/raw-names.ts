// Whether the person reads the names of files as they are, instead of the names of pages.
import { createStore } from '../../core/store.ts';

export const showRawFileNames = createStore(false);
