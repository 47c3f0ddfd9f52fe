import { Component, computed, inject, input, linkedSignal, type OnInit } from '@angular/core';
import { EmptyComponent } from '../../controls/state/empty.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { LabelPipe } from '../../core/format/label.pipe';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsked } from '../../core/transport/asked';
import { BUILD_SETTINGS } from '../../shell/build-settings';
import { OnlineOnlyComponent } from '../../shell/online-only.component';
import { injectTrustedFrame } from '../../shell/trusted-frame';
import { getDocumentHash } from '../../areas/settings/settings-commands';
import { manualAddress } from './manual-address';

/** The online manual of one kind of machine, which an outside server keeps. */
@Component({
  selector: 'app-help-iframe',
  imports: [EmptyComponent, LabelPipe, NoAnswerComponent, OnlineOnlyComponent],
  template: `
    @if (help_url(); as url) {
      <app-online-only [host]="host">
        <ng-template>
          <iframe
            sandbox="allow-scripts allow-same-origin allow-forms allow-popups"
            referrerpolicy="no-referrer"
            [title]="'page_manual' | label"
            [src]="url"
          ></iframe>
        </ng-template>
      </app-online-only>
    } @else if (!host || hash.hasData()) {
      <app-empty icon="file" missing="manual_none" why="manual_none_why" />
    } @else {
      <app-no-answer [to]="hash" />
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
  `,
})
export class HelpIframeComponent implements OnInit {
  readonly product_id = input.required<number>();

  protected readonly host = inject(BUILD_SETTINGS).manual_host;
  private readonly dataHandler = inject(DataHandler);
  private readonly trustedFrame = injectTrustedFrame();
  protected readonly hash = injectAsked(() => (this.host ? getDocumentHash() : undefined));
  /** With another one the manual would begin anew under the eyes of its reader. */
  private readonly firstHash = linkedSignal<string | undefined, string | undefined>({
    source: this.hash.data,
    computation: (hash, before) => before?.value ?? hash,
  });
  private readonly address = computed(() => {
    const hash = this.firstHash();
    const { language } = this.dataHandler.getSettings();
    const manual = this.dataHandler.help_items.find(({ active }) => active);
    return hash && language && manual && manualAddress(this.host, manual, language, hash);
  });
  protected readonly help_url = computed(() => this.trustedFrame(this.address() ?? '', this.host));

  ngOnInit(): void {
    this.dataHandler.activateProductHelp(this.product_id());
  }
}
