/** Installs the binding handlers that the limits trend's templates use. */
export class LimitsTrendOvelkoCustomBindings {
  static create(_hostElement: HTMLElement): void {}
}
