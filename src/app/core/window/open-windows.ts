/**
 * The windows of this browser that share a login know each other, so that a question to all of them
 * takes no longer than their answers.
 */
import type { StorageService } from '../storage/storage-service';

/** Milliseconds. A window that was closed says nothing, and neither does one that sleeps. */
const patience = 2000;

export class OpenWindows {
  private readonly id = Math.random().toString(36).slice(2);
  private readonly others = new Set<string>();
  private hear?: (id: string, word: string) => void;

  /** `answer` is what this window says when another one asks. */
  constructor(
    private readonly storage: Pick<StorageService, 'onSaidElsewhere' | 'sayToOthers'>,
    answer: () => boolean,
  ) {
    storage.onSaidElsewhere((text) => {
      const [word = '', id = ''] = text.split(' ');
      this.others.add(id);
      if (word === 'new') this.say('here');
      if (word === 'ask') this.say(answer() ? 'yes' : 'no');
      this.hear?.(id, word);
    });
    this.say('new');
  }

  /** Whether any of the others says yes. */
  async ask(): Promise<boolean> {
    const silent = new Set(this.others);
    if (silent.size === 0) return false;
    const isYes = await new Promise<boolean>((resolve) => {
      this.hear = (id, word) => {
        if (word === 'yes') resolve(true);
        if (word === 'no' && silent.delete(id) && silent.size === 0) resolve(false);
      };
      setTimeout(() => {
        for (const id of silent) this.others.delete(id);
        resolve(false);
      }, patience);
      this.say('ask');
    });
    this.hear = undefined;
    return isYes;
  }

  private say(word: string): void {
    this.storage.sayToOthers(`${word} ${this.id}`);
  }
}
