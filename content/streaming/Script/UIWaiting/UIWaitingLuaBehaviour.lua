return {{}, require "UIWaiting/UIWaitingView"}
