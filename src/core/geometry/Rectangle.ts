export class Rectangle {
  constructor(
    public x = 0,
    public y = 0,
    public width = 0,
    public height = 0,
  ) {}

  isEqual(other: Rectangle): boolean {
    return (
      this.x === other.x && this.y === other.y && this.width === other.width && this.height === other.height
    );
  }

  getCenterPoint(): { left: number; top: number } {
    return { left: this.x + this.width / 2, top: this.y + this.height / 2 };
  }
}
