// A file goes to the person's downloads, with what was typed last in it: also when just that can't be saved, which is
// when one needs the copy most.
import { saveDownload } from '../../core/host/save-download.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { downloadNameFor } from '../../drive/model/page-names.ts';
import { saveToComputer } from '../../drive/viewer/save-to-computer.ts';
import { pagesIn } from '../open-page/live-page.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';

export async function downloadItem(path: string): Promise<void> {
  const [page] = pagesIn(path);
  if (await flushPendingSave({ of: path })) saveToComputer(path);
  else if (page)
    saveDownload(
      new Blob([page.text()], { type: 'text/html' }),
      downloadNameFor(page.filePath, translateStandalone),
    );
}
