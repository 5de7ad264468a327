// The page to open after an upload.

/** The main page, else any page, else any file; of several the one that lies least deep. None of no files. */
export function pickLandingRelPath(files: readonly { relativePath: string }[]): string | undefined {
  const paths = files
    .map(({ relativePath }) => relativePath.replace(/^\/+/, ''))
    .filter(Boolean)
    .sort((a, b) => depthOf(a) - depthOf(b) || a.localeCompare(b));
  return (
    paths.find((path) => /(?:^|\/)index\.html?$/i.test(path)) ??
    paths.find((path) => /\.html?$/i.test(path)) ??
    paths[0]
  );
}

function depthOf(path: string): number {
  return path.split('/').length;
}
