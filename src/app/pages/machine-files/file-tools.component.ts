import { faDownload, faFolder, faFolderOpen, faTurnUp } from '@fortawesome/free-solid-svg-icons';
import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  model,
  signal,
} from '@angular/core';
import type { FileCommands, FolderEntry } from '../../areas/machine-files/file-commands';
import type { UploadFile } from '../../controls/files/upload';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { OvCheckboxComponent } from '../../controls/toggle/ov-checkbox.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf, type ModalRequest } from '../../core/window/dialogs';
import { injectSameRecord } from '../../core/editing/same-record';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import type { Device } from '../../core/store/device-records';
import { DevicesService } from '../../core/store/devices-service';
import { injectAsk, type Answer, type Command } from '../../core/transport/ask';
import { injectAsked, type Question } from '../../core/transport/asked';

export interface FileTools {
  readonly commands: FileCommands;
  readonly restart: LabelKey;
  /** Names the machine by its id. */
  readonly askRestart: LabelKey;
  readonly loop: LabelKey;
}

const folderIn = (path: string, name: string) => `${path === '/' ? '' : path}/${name}`;
const folderAbove = (path: string) => path.slice(0, path.lastIndexOf('/')) || '/';

/**
 * The files of one machine, and what else its developers do with it. The path is always that of the
 * list on show: files are fetched from there and sent there, whatever came of a later wish.
 */
@Component({
  selector: 'app-file-tools',
  imports: [IconButtonComponent, IconComponent, LabelPipe, NoAnswerComponent, OvCheckboxComponent],
  templateUrl: './file-tools.component.html',
  styleUrl: './file-tools.component.css',
})
export class FileToolsComponent {
  /** Another machine takes another component, as nothing here is to reach it. */
  readonly machine = input.required<Device>();
  readonly tools = input.required<FileTools>();
  /** The machine is to delete what was fetched. The page goes on with it on the next machine. */
  readonly deletes = model(false);

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly ask = injectAsk();
  private readonly sameRecord = injectSameRecord();
  protected readonly icons = { faDownload, faFolder, faFolderOpen, faTurnUp };

  /** What was pressed, until it is asked for: later questions are about the folder on show. */
  private next?: string;
  private tried = '/';
  private readonly asked = injectAsked(() =>
    this.tools().commands.getFolder(this.machine(), () => {
      this.tried = this.next ?? this.path();
      this.next = undefined;
      return this.tried;
    }),
  );
  protected readonly listing: Question = {
    messages: this.asked.messages,
    hasData: this.asked.hasData,
    asOf: this.asked.asOf,
    isWaiting: this.asked.isWaiting,
    failure: this.asked.failure,
    again: () => this.walk(this.tried),
  };
  protected readonly path = computed((): string => this.asked.data()?.path ?? '/');
  protected readonly entries = computed(() => this.asked.data()?.entries);
  /** A file may be owed for an hour, or for ever: whoever refreshes the list can go on. */
  private readonly isFetching = linkedSignal({
    source: () => [this.asked.data(), this.asked.failure()],
    computation: () => false,
  });
  protected readonly isBusy = computed(() => this.asked.isWaiting() || this.isFetching());

  protected readonly files = signal<readonly UploadFile[]>([]);
  protected readonly isOnline = computed(() => this.machine().last_state === 'ONLINE');
  protected readonly name = computed(
    () => this.devices.getDeviceName(this.machine()) || this.machine().device_mac,
  );

  /** What was pressed goes with its folder. */
  private isWalking = false;

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect({
      read: () => {
        const isNext = this.entries() !== undefined && this.isWalking;
        this.isWalking = false;
        if (isNext) element.querySelector<HTMLElement>('.list button')?.focus();
      },
    });
  }

  private open(path: string): void {
    this.next = path;
    this.asked.again();
  }

  /** The keyboard, too, goes on in the next folder. */
  private walk(path: string): void {
    this.isWalking = true;
    this.open(path);
  }

  /** The folder on show, or the one that is about to be. */
  protected refresh(): void {
    this.isWalking = false;
    this.open(this.asked.isWaiting() ? this.tried : this.path());
  }

  protected openFolder(name: string): void {
    this.walk(folderIn(this.path(), name));
  }

  protected goUp(): void {
    this.walk(folderAbove(this.path()));
  }

  protected async fetchFile({ name }: FolderEntry): Promise<void> {
    const [path, deletes] = [this.path(), this.deletes()];
    if (deletes) {
      const isSame = this.sameRecord(name, () => [
        this.machine().device_mac,
        this.path(),
        this.entries()?.some((entry) => entry.name === name),
      ]);
      const isSure = await answerOf(this.config, {
        type: 'delete_dialog',
        header: 'confirm_delete',
        content_no_label: this.converters.getExtLabel('delete_entry', name),
        ok_button: 'delete',
        cancel_button: 'cancel',
      });
      if (!isSure || !(await isSame())) return;
    }
    this.isFetching.set(true);
    const command = this.tools().commands.getFile(this.machine(), path, name, deletes);
    const answer = await this.ask(command, { loading: '' });
    this.isFetching.set(false);
    if (answer.state !== 'done') this.tell('fehler', command, answer);
    // An empty file is a file too, and a blank is no content.
    else if (!(await this.converters.openFile(document, answer.data || ' ', name))) {
      this.config.openModal({ type: 'info_dialog', header: 'fehler', content: 'file_not_saved' });
    }
  }

  protected async selectFiles(): Promise<void> {
    const result = await answerOf(this.config, {
      type: 'file_upload',
      max_screen_size: true,
      files: this.files(),
      dont_compress_images: true,
    });
    if (Array.isArray(result) && result.length > 0) this.files.set(result);
  }

  protected async upload(): Promise<void> {
    const command = this.tools().commands.upload(this.machine(), this.path(), this.files());
    const answer = await this.ask(command, { loading: 'LOADING_NO_CANCEL' });
    if (answer.state === 'done') this.files.set([]);
    this.tell('uploads', command, answer, 'upload_complete');
  }

  /** The machine that the dialog names, whichever is chosen by then. */
  protected async restart(): Promise<void> {
    const [machine, { commands, askRestart }] = [this.machine(), this.tools()];
    const isSure = await answerOf(this.config, {
      type: 'delete_dialog',
      header_no_label: this.converters.getExtLabel(askRestart, machine.device_mac),
      ok_button: 'ok',
      cancel_button: 'cancel',
    });
    if (!isSure) return;
    const command = commands.restart(machine);
    const answer = await this.ask(command, { loading: 'LOADING_NO_CANCEL' });
    if (answer.state === 'done') this.files.set([]);
    this.tell('InitScreen', command, answer, 'restart_done');
  }

  protected async setLoop(isOn: boolean): Promise<void> {
    await this.ask(this.tools().commands.setLoop(this.machine(), isOn), { tellRefusal: true });
  }

  /** The loading screen tells of a machine that stays silent, but not of one that owes a file. */
  private tell(header: LabelKey, { message }: Command, answer: Answer, done?: LabelKey): void {
    const tell = (words: ModalRequest<'info_dialog'>) => this.config.openModal(words);
    const words = { type: 'info_dialog', header, ok_button: 'ok' } as const;
    if (answer.state === 'refused') {
      const { word } = answer;
      if (word === 'ERROR_POWERSUPPLY') tell({ ...words, content: 'no_power_supply' });
      else tell({ ...words, content: 'error_message', refusal: { message, word } });
    } else if (answer.state === 'done') {
      if (done) tell({ ...words, content: done });
    } else if (!done) {
      const content_no_label = this.converters.getExtLabel('not_answered', this.name());
      tell({ ...words, content_no_label });
    }
  }
}
