import { Component, signal } from '@angular/core';
import { RangeSliderComponent } from '../../controls/slider/range-slider.component';

@Component({
  selector: 'app-slider-section',
  imports: [RangeSliderComponent],
  template: `
    <h2>Sliders</h2>
    <rangeSlider label="Amount" unit="l" [max]="12" step="0.5" [(value)]="amount" />
    <rangeSlider label="Weight" unit="kg" [min]="40" [max]="140" [(start)]="from" [(end)]="to" />
    <rangeSlider
      label="Steps"
      [max]="names.length - 1"
      [value_array]="names"
      [marker]="[3, 0, 0, 2, 0]"
      [(value)]="step"
    />
  `,
  styleUrl: './section.css',
})
export class SliderSectionComponent {
  protected readonly amount = signal(3.5);
  protected readonly from = signal(60);
  protected readonly to = signal(95);
  protected readonly step = signal(2);
  protected readonly names = [
    { text: 'Read to its end', visited: true },
    { text: 'Passed too quickly', visited: false },
    { text: 'In view now', visited: false },
    { text: 'Still to come', visited: false },
    { text: 'Behind a question' },
  ];
}
