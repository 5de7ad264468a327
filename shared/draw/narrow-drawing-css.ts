/**
 * For each stylesheet that pages with drawings link. In a narrow drawing the shapes are small: smaller letters fit, and no word is
 * cut off. Letters whose size is a part of the drawing's width are smaller already.
 */
export const NARROW_DRAWING_CSS = `
/* Its own width is what sizes of text in it are parts of. On a slide they are parts of that. */
:where([data-lx-draw]):where(:not([data-lumivex-slide] *)) {
  container: lx-drawing / inline-size;
}

@container lx-drawing (width < 600px) {
  :where([data-lx-shape-text]:not([style*="cqw"])) {
    zoom: 0.85;
    /* That it is hidden is an inline style. */
    overflow: visible !important;
  }
}

@container lx-drawing (width < 480px) {
  :where([data-lx-shape-text]:not([style*="cqw"])) {
    zoom: 0.7;
  }
}
`;

/**
 * For documents. Their lines are as long on every computer and on paper: there, a drawing is as its author has seen it. In a window that is
 * narrower than the paper, those become smaller that take the whole line.
 */
export const DOCUMENT_DRAWING_CSS = `
@media screen and (max-width: 720px) {${NARROW_DRAWING_CSS}}

@media screen and (720px < width < 860px) {
  :where([data-lx-draw]) {
    container: lx-drawing / inline-size;
  }

  @container lx-drawing (480px <= width < 600px) {
    :where([data-lx-shape-text]:not([style*="cqw"])) {
      zoom: 0.8;
      overflow: visible !important;
    }
  }
}
`;
