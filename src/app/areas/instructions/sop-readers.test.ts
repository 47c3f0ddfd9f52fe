import { expect, test } from 'vitest';
import { getRemoteFilename } from './cdm-service';
import { readPart } from './sop-readers';
import type { SopMedia } from './sop-records';

test('a picture whose names are no texts is one that is not there', () => {
  const odd = { mime_type: 7, name: ['x'], remote_filename: {}, data: 1 };
  const picture = readPart({ type: 'MEDIA', id: 'x', ...odd }) as SopMedia;
  expect(picture).toEqual({ type: 'MEDIA', id: 'x' });
  expect(getRemoteFilename(picture)).toBeUndefined();
  const text = { type: 'TEXT', text: 'Wash' };
  expect(readPart(text)).toStrictEqual({ ...text, index: undefined });
});
