// Everything that the program runs in the page of an export window, with what the pages of a document are laid out by.
import '#shared/exports/dom/capture-script.ts';
import { CAPTURE_GLOBAL, type CaptureRoutines } from '#shared/exports/capture-routines.ts';
import { partColumns } from '../documents/pages/printed-columns.ts';

const routines: Partial<CaptureRoutines> = { partColumns };
Object.assign((globalThis as unknown as Record<string, CaptureRoutines>)[CAPTURE_GLOBAL]!, routines);
