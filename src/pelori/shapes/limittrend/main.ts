import '#trend/styles/trend.css';
import '#limitstrend/styles/limitstrend.css';
import './limitTrend.css';
import { register } from '#limitstrend/limitstrend.ts';
import { defineShape } from '#pelori/elements/defineShape.ts';
import { LimitTrendConfigBinding } from './LimitTrendConfigBinding.ts';
import { LimitTrendDataBinding } from './LimitTrendDataBinding.ts';
import { LimitTrendViewModel } from './LimitTrendViewModel.ts';
import template from './limittrend.html?raw';

export default defineShape({
  templates: { kyvLimitTrendViewTemplate: template },
  bindings: { kyvLimitTrendConfig: LimitTrendConfigBinding, kyvLimitTrendData: LimitTrendDataBinding },
  createViewModel: () => new LimitTrendViewModel(),
  registerElement: register,
});
