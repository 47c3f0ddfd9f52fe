import { inputBinding, outputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { provideServices } from '../../provide-services';
import { testServices } from '../../testing/test-services';
import { FileUploadComponent } from './file-upload.component';
import type { UploadOptions } from './upload';

function open(request: Partial<UploadOptions>) {
  const services = testServices();
  services.converters.setTranslations({ ok: 'OK', file_not_readable: 'Not readable: %VALUE%' });
  TestBed.configureTestingModule({ providers: [provideServices(services)] });
  const settings = { type: 'file_upload', ...request };
  const results: unknown[] = [];
  const fixture = TestBed.createComponent(FileUploadComponent, {
    bindings: [
      inputBinding('settings', () => settings),
      inputBinding('content_height', () => 500),
      outputBinding('close', (result) => results.push(result)),
    ],
  });
  const element = fixture.nativeElement as HTMLElement;
  TestBed.tick();
  return {
    results,
    element,
    ok: () => element.querySelector('.primary') as HTMLButtonElement,
    drop: (...files: File[]) => {
      const event = Object.assign(new Event('drop'), { dataTransfer: { files } });
      element.querySelector('.drop')?.dispatchEvent(event);
      TestBed.tick();
    },
  };
}

test('nothing can be sent before every file was read', async () => {
  const { results, ok, drop } = open({ id: 7 });
  drop(new File(['one'], 'a.txt'), new File(['two'], 'b.txt'));
  expect(ok().disabled).toBe(true);
  await expect.poll(() => ok().disabled).toBe(false);
  ok().click();
  const files = [
    { name: 'a.txt', data: btoa('one'), size: 4 },
    { name: 'b.txt', data: btoa('two'), size: 4 },
  ];
  expect(results).toEqual([{ id: 7, files }]);
});

test('a file that cannot be read is named, and the others are taken', async () => {
  const { element, ok, drop } = open({});
  const gone = new File([], 'gone.txt');
  vi.spyOn(FileReader.prototype, 'readAsDataURL').mockImplementationOnce(function (
    this: FileReader,
  ) {
    this.onerror?.(new ProgressEvent('error') as ProgressEvent<FileReader>);
  });
  drop(gone, new File(['two'], 'b.txt'));
  await expect.poll(() => ok().disabled).toBe(false);
  expect(element.querySelector('[role=alert]')?.textContent).toContain('Not readable: gone.txt');
  expect(element.querySelectorAll('li')).toHaveLength(1);
});

test('a list with one file too many waits until one is removed', () => {
  const files = [
    { name: 'a.csv', data: '', size: 0 },
    { name: 'b.csv', data: '', size: 0 },
  ];
  const { results, element, ok } = open({ files, maximum_files: 1 });
  expect(ok().disabled).toBe(true);
  element.querySelector<HTMLElement>('li button')?.click();
  TestBed.tick();
  ok().click();
  expect(results).toEqual([[files[1]]]);
  expect(files).toHaveLength(2);
});

test('a page that wants the files themselves gets them unread', async () => {
  const { results, ok, drop } = open({ return_as_file_url: true });
  const file = new File(['123'], 'photo.png');
  drop(file);
  await expect.poll(() => ok().disabled).toBe(false);
  ok().click();
  expect(results).toEqual([[{ name: 'photo.png', size: 3, file_url: file }]]);
});
