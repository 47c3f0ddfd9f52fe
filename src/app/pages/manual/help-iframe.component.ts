import { Component, computed, inject, input, signal, type OnInit } from '@angular/core';
import { EmptyComponent } from '../../controls/state/empty.component';
import { Converters } from '../../core/format/converters';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk } from '../../core/transport/ask';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { injectTrustedFrame } from '../../shell/trusted-frame';
import { getDocumentHash } from '../../areas/settings/settings-commands';
import { manualAddress } from './manual-address';

/** The online manual of one kind of machine, which an outside server keeps. */
@Component({
  selector: 'app-help-iframe',
  imports: [EmptyComponent],
  template: `
    @if (!host) {
      <app-empty icon="file" missing="manual_none" why="manual_none_why" />
    } @else if (help_url(); as url) {
      <iframe
        sandbox="allow-scripts allow-same-origin allow-forms allow-popups"
        referrerpolicy="no-referrer"
        [title]="converters.getLabel('page_manual')"
        [src]="url"
      ></iframe>
    } @else if (hasFailed()) {
      <app-empty icon="offline" missing="manual_missing" why="manual_missing_why">
        <button type="button" class="button primary" (click)="setIFrameURL()">
          {{ converters.getLabel('try_again') }}
        </button>
      </app-empty>
    } @else {
      <p role="status"><span class="ring"></span> {{ converters.getLabel('loading') }} …</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      flex: 1;
      min-height: 0;
    }
    iframe {
      width: 100%;
      height: 100%;
      border: 0;
      background: var(--card);
    }
    p {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: var(--space-8);
    }
  `,
})
export class HelpIframeComponent implements OnInit {
  readonly product_id = input.required<number>();

  protected readonly converters = inject(Converters);
  protected readonly host = inject(BUILD_SETTINGS).manual_host;
  private readonly dataHandler = inject(DataHandler);
  private readonly ask = injectAsk();
  private readonly trustedFrame = injectTrustedFrame();
  private readonly hash = signal('');
  protected readonly hasFailed = signal(false);

  protected readonly help_url = computed(() => {
    const { language } = this.dataHandler.getSettings();
    const manual = this.dataHandler.help_items.find(({ active }) => active);
    if (!this.hash() || !language || !manual) return undefined;
    return this.trustedFrame(manualAddress(this.host, manual, language, this.hash()), this.host);
  });

  ngOnInit(): void {
    this.dataHandler.activateProductHelp(this.product_id());
    if (this.host) void this.setIFrameURL();
  }

  protected async setIFrameURL(): Promise<void> {
    this.hasFailed.set(false);
    const answer = await this.ask(getDocumentHash());
    if (answer.state === 'done') this.hash.set(answer.data);
    else this.hasFailed.set(true);
  }
}
