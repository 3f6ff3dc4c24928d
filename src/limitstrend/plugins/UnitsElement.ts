import type { LimitsTrendAxesViewModel } from '#limitstrend/viewmodels/LimitsTrendAxesViewModel.ts';
import { positionedDiv } from '#trend/plugins/positionedDiv.ts';

/** The units of the value axis, halfway up beside its labels. Longer ones are written upwards. */
export class UnitsElement {
  private readonly container = positionedDiv('trazel-yaxis-units-container');
  private readonly text = document.createElement('div');

  constructor(private readonly viewModel: LimitsTrendAxesViewModel) {
    this.container.style.maxWidth = `${viewModel.yAxis.labelWidth}px`;
    this.text.className = 'trazel-axis-label trazel-yaxis-units-label';
    this.container.append(this.text);
    viewModel.parentDiv?.append(this.container);
  }

  remove(): void {
    this.container.remove();
  }

  updateUnits(): void {
    const { plotArea } = this.viewModel.trazel;
    const units = this.viewModel.getUnitsMenuLabel();
    const isTurned = units.length > 2;
    if (this.text.textContent !== units) this.text.textContent = units;
    const { style } = this.container;
    style.color = this.viewModel.yAxis.labelColor;
    style.top = `${plotArea.y + plotArea.h / 2}px`;
    style.writingMode = isTurned ? 'vertical-rl' : '';
    style.transform = isTurned ? 'translateY(-50%) rotate(180deg)' : 'translateY(-50%)';
  }
}
