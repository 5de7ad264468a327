import { expect, onTestFinished, test } from 'vitest';
import { keepUnsentText, unsentText } from '../../core/form/unsent-text.ts';
import {
  keepMaterials,
  keepRequest,
  unsentMaterials,
  unsentRequest,
} from '../../create/composer/panel-requests.ts';
import { requestName } from '../../editor/popup/begun-request.ts';
import { barField } from '../../generation/change-bar/sending.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { keepRecord, readRecord } from '../../generation/page-edit/resume-record.ts';
import { intake, NO_INTAKE, setIntake } from '../creating/flow/intake.ts';
import { tellOfPathMove } from '../files/path-moves.ts';
import { followRequests } from './moved-requests.ts';
import { lastAiEditRequest, typedRequestFor } from './run-status.ts';

test('what was begun about a page or a folder is there under its new name, and what is about others stays', () => {
  onTestFinished(() => {
    sessionStorage.clear();
    returnedRequest.set(null);
  });
  onTestFinished(followRequests());
  const fields = [
    barField('w/Plan/index.html'),
    requestName('w/Plan/index.html', '#a'),
    barField('w/Plan B.html'),
    'panel',
  ];
  for (const field of fields) keepUnsentText(field, field);
  const about = { folderPath: 'w/Plan' };
  keepRequest(about, 'A list');
  keepMaterials(about, ['m']);
  lastAiEditRequest.set({ path: 'w/Plan/index.html', prompt: 'Shorter' });
  // Changes of it that run, or didn't come about, while another page is open.
  keepRecord({ jobId: 'job-1', pagePath: 'w/Plan/index.html', prompt: 'In French' });
  returnedRequest.set({ pagePath: 'w/Plan/index.html', prompt: 'Longer' });
  tellOfPathMove('w/Plan', 'w/Fair');
  tellOfPathMove('w/Fair/index.html', 'w/Fair/start.html');

  const now = [barField('w/Fair/start.html'), requestName('w/Fair/start.html', '#a'), ...fields.slice(2)];
  expect(now.map(unsentText)).toEqual(fields);
  expect(fields.slice(0, 2).map(unsentText)).toEqual(['', '']);
  const there = { folderPath: 'w/Fair' };
  expect([unsentRequest(about), unsentRequest(there), unsentMaterials(there)]).toEqual(['', 'A list', ['m']]);
  expect(typedRequestFor('w/Fair/start.html')).toBe('Shorter');
  expect([readRecord('w/Fair/start.html')?.jobId, returnedRequest.get()?.pagePath]).toEqual([
    'job-1',
    'w/Fair/start.html',
  ]);
});

test('a folder that gets another name while Vyr asks about a request is the one that it is done in', () => {
  onTestFinished(followRequests());
  onTestFinished(() => intake.set(NO_INTAKE));
  setIntake({
    prompt: 'A leaflet',
    agentContext: { kind: 'folder-edit', path: 'w/Plan', aiPrompt: 'A leaflet' },
    newItemContext: { folderPath: 'w/Plan/More', name: 'Leaflet' },
    pictureFolder: 'w/Planet',
  });
  tellOfPathMove('w/Plan', 'w/Fair');
  expect(intake.get()).toMatchObject({
    prompt: 'A leaflet',
    agentContext: { path: 'w/Fair' },
    newItemContext: { folderPath: 'w/Fair/More' },
    pictureFolder: 'w/Planet',
  });
});
