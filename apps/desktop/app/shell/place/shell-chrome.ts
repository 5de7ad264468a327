// Which parts of the application's frame stand around a surface.

export interface ShellChrome {
  header: boolean;
  pageTools: boolean;
  pageCrumb: boolean;
  saveState: boolean;
  selectPen: boolean;
  /** The page's tools are joined into the header's single bar. */
  oneBar: boolean;
}

/** "page" is a page open in the editor; any name but these is a view of the drive. */
const PLAIN_SURFACES = ['page', 'home', 'folder', 'viewer', 'none'];

export function chromeFor(
  surface: string,
  { fullscreenPreview = false, driveNav = true }: { fullscreenPreview?: boolean; driveNav?: boolean } = {},
): ShellChrome {
  const onPage = surface === 'page' && !fullscreenPreview;
  return {
    header: driveNav && !fullscreenPreview,
    pageTools: !fullscreenPreview && (driveNav ? onPage : PLAIN_SURFACES.includes(surface)),
    pageCrumb: onPage,
    saveState: onPage,
    selectPen: onPage,
    oneBar: driveNav && onPage,
  };
}
