import '#trend/styles/trend.css';
import '#limitstrend/styles/limitstrend.css';
import '#pelori/styles/limitTrend.css';
import { register } from '#limitstrend/limitstrend.ts';
import { LimitTrendConfigBinding } from '#pelori/bindings/LimitTrendConfigBinding.ts';
import { LimitTrendDataBinding } from '#pelori/bindings/LimitTrendDataBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { LimitTrendViewModel } from '#pelori/viewmodels/LimitTrendViewModel.ts';
import template from './limittrend.html?raw';

export default defineShape({
  templates: { kyvLimitTrendViewTemplate: template },
  bindings: { kyvLimitTrendConfig: LimitTrendConfigBinding, kyvLimitTrendData: LimitTrendDataBinding },
  createViewModel: () => new LimitTrendViewModel(),
  registerElement: register,
});
