// The label under which a page is named: a folder's main page stands for its folder.

export interface LabelledPage {
  file: string;
  atWorkspaceRoot?: boolean;
  /** What a workspace's public home page is called. */
  publicHomepage: string;
  folderName?: string;
}

export function versionPageLabel({
  file,
  atWorkspaceRoot,
  publicHomepage,
  folderName = '',
}: LabelledPage): string {
  const segments = segmentsOf(file);
  const leaf = segments.at(-1) ?? file;
  if (!/^index\.html?$/i.test(leaf)) return leaf.replace(/\.html?$/i, '') || leaf;
  return segments.at(-2) ?? (atWorkspaceRoot ? publicHomepage : (segmentsOf(folderName).at(-1) ?? leaf));
}

function segmentsOf(path: string): string[] {
  return path.split('/').filter(Boolean);
}
