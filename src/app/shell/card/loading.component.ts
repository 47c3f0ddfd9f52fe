import { Component } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';

/** Stands in a region of a page while its data load. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- pages write it as a word
  selector: 'loading',
  imports: [LabelPipe],
  template: `
    <div role="status" [attr.aria-label]="'loading' | label">
      <i></i>
      <i></i>
      <i></i>
      <i></i>
    </div>
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      width: 100%;
      height: 100%;
    }
    div {
      position: relative;
      height: 30%;
      aspect-ratio: 1;
    }
    i {
      position: absolute;
      inset: 5%;
      border: 12px solid transparent;
      border-block-start-color: var(--navy);
      border-radius: 50%;
      animation: turn 1.2s cubic-bezier(0.5, 0, 0.5, 1) infinite;
    }
    i:nth-child(1) {
      animation-delay: -0.45s;
    }
    i:nth-child(2) {
      animation-delay: -0.3s;
    }
    i:nth-child(3) {
      animation-delay: -0.15s;
    }
  `,
})
export class LoadingComponent {}
