// "content-changed": the frame tells the shell that something on the page is different, in the form that costs the
// shell least to take in. The shell cannot read the frame, so the report holds what it needs.
import type { MotionOp } from '#shared/motion/scene-operations.ts';
import type { SheetCellChange, TableAttributeChange } from '#shared/page/edit-operation.ts';
import type { HueRotation } from '#shared/page/hue-rotation.ts';

export interface ContentReport extends ContentExtras {
  /** CSS selector of what changed; "body" for the whole page. */
  selector: string;
  /** Its markup without editing chrome. Left out when one of the extras tells the change. */
  html?: string;
}

export interface ContentExtras {
  /** The runtime made the change itself; the person typed nothing. */
  machine?: boolean;
  elements?: ReportedElement[];
  attributeOps?: AttributeReport[];
  cellOps?: CellReport;
  docDesign?: DocDesign | null;
  /** A theme: the rotation, or null when the one named by `recolourId` was undone. */
  recolour?: HueRotation | null;
  recolourId?: string;
  /** Changes of an explainer's scenes, which the shell's copy makes as well. */
  motionOps?: MotionOp[];
}

export interface ReportedElement {
  elementId: string;
  outerHTML: string;
}

export interface AttributeReport {
  elementId: string;
  attribute: string;
  /** Null takes the attribute away. */
  value: string | null;
}

export interface CellReport {
  tableId: string;
  cells: SheetCellChange[];
  tableAttrs?: TableAttributeChange[];
}

/** The look of a document, taken from a design page: its styles and the addresses of its fonts. */
export interface DocDesign {
  slug: string;
  name: string;
  css: string;
  fonts: string[];
}
