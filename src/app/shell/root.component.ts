import { Component } from '@angular/core';

@Component({
  selector: 'app-root',
  template: '<h1>Velmora</h1>',
})
export class RootComponent {}
