/** An author gives a manual a picture: cut to the shape that all have, and stored where every device finds it. */
import { inject } from '@angular/core';
import { SopLibrary } from '../../../../areas/instructions/sop-library';
import { SopPictures } from '../../../../areas/instructions/sop-pictures';
import type { SopMedia } from '../../../../areas/instructions/sop-records';
import { generateID } from '../../../../areas/instructions/sop-tree';
import { compressImage } from '../../../../controls/files/scaled-image';
import { Config } from '../../../../core/app/config';
import { answerOf } from '../../../../core/window/dialogs';

/** Width by height. */
const shape = 19 / 9;
const longestSide = 1920;
const quality = 0.8;

/** What a part has of its picture. The picture itself lies on its server, and not in the manual. */
export type ChosenPicture = Required<
  Pick<SopMedia, 'name' | 'mime_type' | 'remote_filename' | 'data'>
>;

/**
 * `const choosePicture = injectChoosePicture();` It asks for a file, lets the author cut it, and sends it
 * to the server for pictures. Gives nothing where he gave it up, or it could not be stored, which he is
 * told then.
 */
export function injectChoosePicture(): () => Promise<ChosenPicture | undefined> {
  const config = inject(Config);
  const library = inject(SopLibrary);
  const pictures = inject(SopPictures);

  async function cut(file: Blob): Promise<string | undefined> {
    const img = new Image();
    img.src = URL.createObjectURL(file);
    try {
      await img.decode();
      const isInShape = img.naturalWidth / img.naturalHeight === shape;
      const picture = isInShape
        ? img.src
        : await answerOf(config, { type: 'aspect_ratio_rectification', img, target_ratio: shape });
      return picture && (await compressImage(picture, longestSide, quality));
    } catch {
      config.openModal({ type: 'info_dialog', content: 'photo_unreadable' });
      return undefined;
    } finally {
      URL.revokeObjectURL(img.src);
    }
  }

  return async () => {
    const answer = await answerOf(config, {
      type: 'file_upload',
      maximum_files: 1,
      approved_file_types: ['png', 'jpg', 'jpeg'],
      return_as_file_url: true,
    });
    const [file] = Array.isArray(answer) ? answer : [];
    const data = file?.file_url && (await cut(file.file_url));
    if (!file || !data) return undefined;
    const { name } = file;
    const picture = { name, mime_type: 'image/jpeg', remote_filename: generateID(), data: '' };
    const wait = new AbortController();
    const closeModal = () => wait.abort();
    config.setLoadingScreen({ state: 'LOADING', token: undefined, closeModal });
    const failure = await pictures
      .upload({ type: 'MEDIA', ...picture, data }, wait.signal)
      .finally(() => {
        if (!wait.signal.aborted) config.setLoadingScreen({ state: '', closeModal: undefined });
      });
    if (wait.signal.aborted) return undefined;
    if (failure) library.errorInView(failure);
    return failure ? undefined : picture;
  };
}
