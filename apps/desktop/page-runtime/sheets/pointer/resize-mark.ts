/** On the page's root while an edge that can be dragged is under the pointer: "col" or "row". */
export const RESIZE_ATTR = 'data-lxp-resize';
