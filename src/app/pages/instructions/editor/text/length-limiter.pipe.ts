import { Pipe, type PipeTransform } from '@angular/core';

const usual = 30;

/** `{{ name | lengthLimiter: 60 }}`: a caption of at most so many characters. */
@Pipe({ name: 'lengthLimiter' })
export class LengthLimiterPipe implements PipeTransform {
  transform<Text extends string | undefined>(text: Text, limit?: number | string): Text | string {
    const isLimit = Number(limit) !== 0 && /^\d+$/.test(String(limit));
    const room = (isLimit ? Number(limit) : usual) - 3;
    return text && text.length > room ? `${text.slice(0, room)}...` : text;
  }
}
